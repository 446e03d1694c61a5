const echoShare = 0.7;

const plainWords = (text: string): string[] =>
  text
    .toLowerCase()
    .replace(/['’]/g, '')
    .match(/[\p{L}\p{N}]+/gu) ?? [];

const wordPairs = (words: string[]) => words.slice(1).map((word, at) => `${words[at]} ${word}`);

/** Whether the microphone picked up one of these texts as it was read aloud. Very short phrases never count. */
export function isEcho(heard: string, replies: readonly string[], minWords = 3): boolean {
  const words = plainWords(heard);
  if (words.length < Math.max(3, minWords)) return false;
  const pairs = wordPairs(words);
  return replies.some((reply) => {
    const read = new Set(wordPairs(plainWords(reply)));
    return pairs.filter((pair) => read.has(pair)).length / pairs.length >= echoShare;
  });
}
