/*
 * Builds PNG pictures and WAV sounds in memory from a seed string, so that a server can answer
 * with media without stored files. Each exported function makes its own generator from the seed,
 * computes pixels or samples with it, encodes them by hand and returns them as `Bytes`. The order
 * of the `random()` calls is part of the result: adding, dropping or moving one changes what the
 * same seed gives.
 */
import { deflateSync } from 'node:zlib';
import { Bytes } from './http/answers';

/** Repeatable random numbers from 0 to 1. */
function randomFrom(seed: string): () => number {
  let state = [...seed].reduce((hash, letter) => Math.imul(hash ^ letter.charCodeAt(0), 16_777_619), 2_166_136_261);
  return () => {
    // The sum may leave the 32-bit range, but `Math.imul` and `>>> 0` both wrap it. Dividing the
    // unsigned value by 2 ** 32 never gives 1, so an index made from it stays inside its array.
    state = Math.imul(state, 1_664_525) + 1_013_904_223;
    return (state >>> 0) / 2 ** 32;
  };
}

type Colour = [red: number, green: number, blue: number];

const mix = ([r, g, b]: Colour, [r2, g2, b2]: Colour, share: number): Colour => {
  // Clamping lets callers pass a distance in pixels as the share: 0.5 blends halfway at an edge,
  // and 40 is simply the second colour.
  const part = Math.min(1, Math.max(0, share));
  return [r + (r2 - r) * part, g + (g2 - g) * part, b + (b2 - b) * part];
};

function hsl(hue: number, saturation: number, lightness: number): Colour {
  const channel = (offset: number) => {
    // The remainder lets hues go past 360. For hue 0, saturation 1 and lightness 0.5, `k` is 0, 8
    // and 4, which gives 255, 0 and 0.
    const k = (offset + hue / 30) % 12;
    return (
      255 * (lightness - saturation * Math.min(lightness, 1 - lightness) * Math.max(-1, Math.min(k - 3, 9 - k, 1)))
    );
  };
  return [channel(0), channel(8), channel(4)];
}

function crc32(data: Buffer): number {
  let crc = -1;
  for (const byte of data) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit += 1) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  }
  // `>>> 0` makes the checksum unsigned, since `writeUInt32BE` throws on a negative number.
  return ~crc >>> 0;
}

function uint32(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}

function pngChunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type), data]);
  return Buffer.concat([uint32(data.length), body, uint32(crc32(body))]);
}

function encodePng(width: number, height: number, colourAt: (x: number, y: number) => Colour): Buffer {
  // Each row starts with a filter byte, which stays 0.
  const stride = 1 + width * 3;
  const rows = Buffer.alloc(stride * height);
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) rows.set(colourAt(x, y), y * stride + 1 + x * 3);
  }
  const eightBitRgb = Buffer.from([8, 2, 0, 0, 0]);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    pngChunk('IHDR', Buffer.concat([uint32(width), uint32(height), eightBitRgb])),
    pngChunk('IDAT', deflateSync(rows)),
    pngChunk('IEND', Buffer.alloc(0)),
  ]);
}

/** A PNG of hills under a low sun, for photos, covers and avatars. The same seed gives the same picture. */
export function samplePicture(seed: string, width = 480, height = 320): Bytes {
  const random = randomFrom(seed);
  const hue = random() * 360;
  const [sky, horizon, ground] = [hsl(hue, 0.5, 0.38), hsl(hue + 70, 0.8, 0.78), hsl(hue, 0.4, 0.12)];
  const sun = { x: width * (0.2 + random() * 0.6), y: height * (0.25 + random() * 0.2), radius: height / 10 };
  const hills = [0.55, 0.68, 0.82].map((level, index) => {
    const [phase, waves] = [random() * 7, 4 + random() * 5];
    const ridge = Array.from({ length: width }, (_, x) => {
      const angle = phase + (waves * x) / width;
      return height * (level + 0.06 * Math.sin(angle) + 0.02 * Math.sin(angle * 2.7));
    });
    return { ridge, colour: mix(horizon, ground, 0.45 + index * 0.27) };
  });
  const png = encodePng(width, height, (x, y) => {
    const inSun = sun.radius - Math.hypot(x - sun.x, y - sun.y);
    const background = mix(mix(sky, horizon, y / height / 0.6), [255, 246, 220], inSun);
    // Goes from the farthest hill to the nearest, so that each covers the one behind. `y` grows
    // downwards: with a ridge at 200.25, row 201 takes 0.75 of the hill's colour, which smooths
    // the edge.
    return hills.reduce((behind, { ridge, colour }) => mix(behind, colour, y - (ridge[x] ?? 0)), background);
  });
  return new Bytes(png, 'image/png');
}

/** A WAV of a tune, for speech clips and recordings. The same seed gives the same tune. */
export function sampleSound(seed: string, seconds = 1): Bytes {
  const rate = 8_000;
  const noteLength = rate / 4;
  const random = randomFrom(seed);
  const scale = [262, 294, 330, 392, 440];
  const count = Math.round(seconds * rate);
  const wav = Buffer.alloc(44 + count * 2);
  wav.write('RIFF');
  wav.writeUInt32LE(wav.length - 8, 4);
  wav.write('WAVEfmt ', 8);
  wav.writeUInt32LE(16, 16);
  // PCM, one channel, 16 bits.
  wav.writeUInt16LE(1, 20);
  wav.writeUInt16LE(1, 22);
  wav.writeUInt32LE(rate, 24);
  wav.writeUInt32LE(rate * 2, 28);
  wav.writeUInt16LE(2, 32);
  wav.writeUInt16LE(16, 34);
  wav.write('data', 36);
  wav.writeUInt32LE(count * 2, 40);
  let pitch = 0;
  for (let index = 0; index < count; index += 1) {
    const inNote = index % noteLength;
    if (inNote === 0) pitch = scale[Math.floor(random() * scale.length)] ?? 0;
    // Each note of 2,000 samples rises over the first 80 and then falls to nearly nothing, so the
    // change of pitch makes no click.
    const volume = 8_000 * Math.min(inNote / 80, 1) * (1 - inNote / noteLength);
    wav.writeInt16LE(Math.round(volume * Math.sin((2 * Math.PI * pitch * inNote) / rate)), 44 + index * 2);
  }
  return new Bytes(wav, 'audio/wav');
}
