import * as v from 'valibot';
import { translate } from '~/i18n/runtime';
import { fromBase64, toBase64 } from '~/lib/data/base64';

const curve = { name: 'ECDH', namedCurve: 'P-256' };
const purpose = new TextEncoder().encode('mivora-pair-box-v1');
const ivBytes = 12;
const publicKeyBytes = 65;

/** The sender's ephemeral public key, the IV and the ciphertext, each in base64. */
const box = v.object({ epk: v.string(), iv: v.string(), ct: v.string() });

/** Browsers have Web Crypto only on secure pages. */
function cryptography(): SubtleCrypto {
  if (!globalThis.crypto?.subtle) throw new Error(translate('pairAsk.needsHttps'));
  return crypto.subtle;
}

type Bytes = Uint8Array<ArrayBuffer>;
const bytesOf = (text: string): Bytes => Uint8Array.from(fromBase64(text));

/** A new key pair: the public key in base64, the private key as a JWK. */
export async function newBoxKeys(): Promise<{ pub: string; jwk: JsonWebKey }> {
  const subtle = cryptography();
  const { publicKey, privateKey } = await subtle.generateKey(curve, true, ['deriveBits']);
  const pub = toBase64(new Uint8Array(await subtle.exportKey('raw', publicKey)));
  return { pub, jwk: await subtle.exportKey('jwk', privateKey) };
}

/** Whether an answer can be sealed to this key: it must be an uncompressed point on the curve. */
export async function isPublicKey(pub: string): Promise<boolean> {
  const subtle = cryptography();
  try {
    const bytes = bytesOf(pub);
    await subtle.importKey('raw', bytes, curve, false, []);
    return bytes.length === publicKeyBytes;
  } catch {
    return false;
  }
}

interface Sides {
  own: CryptoKey;
  /** The other side's public key. */
  other: Bytes;
  sender: Bytes;
  recipient: Bytes;
}

/** Derives the shared AES key from one side's private key and the other's public key. */
async function boxKey({ own, other, sender, recipient }: Sides): Promise<CryptoKey> {
  const subtle = cryptography();
  const theirs = await subtle.importKey('raw', other, curve, false, []);
  const shared = await subtle.deriveBits({ name: 'ECDH', public: theirs }, own, 256);
  const material = await subtle.importKey('raw', shared, 'HKDF', false, ['deriveKey']);
  const salt = Uint8Array.of(...sender, ...recipient);
  const derivation = { name: 'HKDF', hash: 'SHA-256', salt, info: purpose };
  return subtle.deriveKey(derivation, material, { name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
}

/** Encrypts an answer for the holder of the matching private key. */
export async function sealPairingBox(pub: string, answer: object): Promise<string> {
  const subtle = cryptography();
  const recipient = bytesOf(pub);
  const { publicKey, privateKey } = await subtle.generateKey(curve, false, ['deriveBits']);
  const sender = new Uint8Array(await subtle.exportKey('raw', publicKey));
  const key = await boxKey({ own: privateKey, other: recipient, sender, recipient });
  const iv = crypto.getRandomValues(new Uint8Array(ivBytes));
  const text = new TextEncoder().encode(JSON.stringify(answer));
  const sealed = new Uint8Array(await subtle.encrypt({ name: 'AES-GCM', iv }, key, text));
  return btoa(JSON.stringify({ epk: toBase64(sender), iv: toBase64(iv), ct: toBase64(sealed) }));
}

/** Decrypts an answer. Throws if the keys are wrong or it was tampered with. */
export async function openPairingBox(sealed: string, { pub, jwk }: { pub: string; jwk: JsonWebKey }): Promise<unknown> {
  const subtle = cryptography();
  const read = v.safeParse(box, JSON.parse(atob(sealed)));
  if (!read.success) throw new Error('not a pairing box');
  const { epk, iv, ct } = read.output;
  const own = await subtle.importKey('jwk', jwk, curve, false, ['deriveBits']);
  const sender = bytesOf(epk);
  const key = await boxKey({ own, other: sender, sender, recipient: bytesOf(pub) });
  const text = await subtle.decrypt({ name: 'AES-GCM', iv: bytesOf(iv) }, key, bytesOf(ct));
  return JSON.parse(new TextDecoder().decode(text));
}
