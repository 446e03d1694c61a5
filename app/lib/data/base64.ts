const pieceLength = 8_192;

/** Encodes in chunks: a video as one array of characters would take many times its size in memory. */
export function toBase64(bytes: Uint8Array): string {
  let characters = '';
  for (let at = 0; at < bytes.length; at += pieceLength) {
    characters += String.fromCharCode(...bytes.subarray(at, at + pieceLength));
  }
  return btoa(characters);
}

/** Throws when the text is not base64. */
export const fromBase64 = (text: string) => Uint8Array.from(atob(text), (character) => character.charCodeAt(0));

/** URL-safe base64. */
export const toBase64Url = (bytes: Uint8Array) =>
  toBase64(bytes).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');
