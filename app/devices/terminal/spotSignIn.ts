/** Unlike in a sentence, an address ends at any quote here, and may end in “*”. */
const link = /(https?:\/\/[^\s<>"'`]+[^\s<>"'`.,;:)\]])/;
const signInWords = /auth|login|device|signin/i;
const deviceCode = /\b[A-Z0-9]{4}-[A-Z0-9]{4,6}\b/;

/** Splits a terminal's screen into plain text and links. */
export const splitScreenLinks = (lines: string[]): { text: string; url?: string }[] =>
  lines
    .join('\n')
    .split(link)
    .map((text, index) => (index % 2 === 1 ? { text, url: text } : { text }));

/** The last sign-in address and the last device code that a command printed; each is empty if there is none. */
export function spotSignIn(lines: string[]): { url: string; code: string } {
  const url = splitScreenLinks(lines).findLast((part) => part.url && signInWords.test(part.url))?.url;
  const code = lines.map((line) => deviceCode.exec(line)?.[0]).findLast(Boolean);
  return { url: url ?? '', code: code ?? '' };
}
