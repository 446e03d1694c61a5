import { createHash } from 'node:crypto';
import type { Change } from '../../server/http/fields';

const wrongValues = [null, null, undefined, 'text', '', -1, 1e21, true, [], [null], {}, { a: {} }, 'constructor'];

/** Gives about one field in eight a value of the wrong type. The same seed picks the same fields. */
export const wrongTypes =
  (seed: string): Change =>
  (value, place) => {
    const hash = createHash('sha1').update(`${seed} ${place}`).digest();
    return hash.readUInt8(0) % 8 === 0 ? wrongValues[hash.readUInt8(1) % wrongValues.length] : value;
  };

const script = 'window.scriptRan=true';
const markup = `<img src=x onerror="${script}"><script>${script}</script> [link](javascript:${script}) [[javascript:${script}][link]]`;

/** Turns addresses into scripts, and adds markup and a very long word to texts. Ids stay, so that the rows still show. */
export const hostileTexts: Change = (value, place) => {
  if (typeof value !== 'string') return value;
  if (/^https?:/.test(value) || /(url|href|link)$/i.test(place)) return `javascript:${script}`;
  const isText = value.includes(' ') || /^[A-Z][a-z]/.test(value);
  return isText ? `${value} ${markup} ${'long'.repeat(250)}` : value;
};
