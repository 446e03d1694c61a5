/**
 * Computes SHA-256 digests, with the platform's Web Crypto where it exists and in plain JavaScript
 * otherwise. In the latter case, the message is padded to whole blocks, and each block in turn
 * updates one state of eight words, whose final value is the digest. Words are signed 32-bit
 * integers, so that sums wrap as the algorithm needs.
 */
const isPrime = (number: number) => {
  for (let divisor = 2; divisor * divisor <= number; divisor += 1) if (number % divisor === 0) return false;
  return true;
};
/**
 * The numbers from 2 to 311 hold exactly 64 primes, one for each round.
 */
const primes = Array.from({ length: 310 }, (_, at) => at + 2).filter(isPrime);
/** The first 32 bits of a number's fractional part, from which the standard derives its constants. */
const fraction = (number: number) => ((number % 1) * 2 ** 32) | 0;

const roundConstants = primes.map((prime) => fraction(Math.cbrt(prime)));
const initialState = primes.slice(0, 8).map((prime) => fraction(Math.sqrt(prime)));
const rotate = (word: number, by: number) => (word >>> by) | (word << (32 - by));

/** The message with a one, zeros and its length in bits, filling blocks of 64 bytes. */
function padded(message: Uint8Array): DataView {
  // Nine more bytes must fit: the 0x80 and eight for the length. So 55 bytes fill one block, while
  // 56 take two.
  const bytes = new Uint8Array(Math.ceil((message.length + 9) / 64) * 64);
  bytes.set(message);
  bytes[message.length] = 0x80;
  const view = new DataView(bytes.buffer);
  // The upper half of the 64-bit length: 2 ** 29 bytes are 2 ** 32 bits, the first count that the
  // lower half can't hold.
  view.setUint32(bytes.length - 8, Math.floor(message.length / 2 ** 29));
  view.setUint32(bytes.length - 4, message.length << 3);
  return view;
}

function addBlock(state: Int32Array, block: number[]): void {
  const words = new Int32Array(64);
  words.set(block);
  const word = (at: number) => words[at] ?? 0;
  let [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = state;
  for (const [at, constant] of roundConstants.entries()) {
    if (at >= 16) {
      const [far, near] = [word(at - 15), word(at - 2)];
      const spread = rotate(far, 7) ^ rotate(far, 18) ^ (far >>> 3);
      const mixed = rotate(near, 17) ^ rotate(near, 19) ^ (near >>> 10);
      // Builds on words of earlier rounds, so the rounds must run in order. Storing it in the
      // typed array cuts the sum to 32 bits.
      words[at] = word(at - 16) + spread + word(at - 7) + mixed;
    }
    const choice = (e & f) ^ (~e & g);
    const majority = (a & b) ^ (a & c) ^ (b & c);
    const first = (h + (rotate(e, 6) ^ rotate(e, 11) ^ rotate(e, 25)) + choice + constant + word(at)) | 0;
    const second = ((rotate(a, 2) ^ rotate(a, 13) ^ rotate(a, 22)) + majority) | 0;
    [a, b, c, d, e, f, g, h] = [(first + second) | 0, a, b, c, (d + first) | 0, e, f, g];
  }
  for (const [at, value] of [a, b, c, d, e, f, g, h].entries()) state[at] = (state[at] ?? 0) + value;
}

/** A plain JavaScript SHA-256: pages served over http have no Web Crypto. */
export function computeSha256(message: Uint8Array): Uint8Array {
  const state = Int32Array.from(initialState);
  const view = padded(message);
  for (let start = 0; start < view.byteLength; start += 64) {
    // `getInt32` reads big-endian by default, as SHA-256 prescribes.
    const block = Array.from({ length: 16 }, (_, at) => view.getInt32(start + at * 4));
    addBlock(state, block);
  }
  const digest = new DataView(new ArrayBuffer(32));
  for (const [at, word] of state.entries()) digest.setInt32(at * 4, word);
  return new Uint8Array(digest.buffer);
}

/** The SHA-256 digest of a text's UTF-8 bytes. */
export async function sha256(text: string): Promise<Uint8Array> {
  const bytes = new TextEncoder().encode(text);
  return crypto.subtle ? new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)) : computeSha256(bytes);
}
