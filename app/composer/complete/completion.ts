/** The word before the caret that a list offers to complete. */
export interface Completion {
  /** The index of its "@" or "/". */
  start: number;
  query: string;
}

/** A text and the caret's place in it. */
export interface TextEdit {
  text: string;
  caret: number;
}

export const mentionTrigger = /(?<=^|\s)@([^\s@[\]]{0,40})$/;
export const slashTrigger = /^\/([^\s/]{0,40})$/;

export function findCompletion(beforeCaret: string, trigger: RegExp): Completion | null {
  const match = trigger.exec(beforeCaret);
  return match && { start: match.index, query: match[1] ?? '' };
}

/** Replaces a range with a token and exactly one space, and puts the caret after that space. */
function replaceRange(text: string, start: number, end: number, token: string): TextEdit {
  const head = `${text.slice(0, start)}${token} `;
  return { text: head + text.slice(end).replace(/^ /, ''), caret: head.length };
}

export const insertMention = (text: string, { start, query }: Completion, token: string): TextEdit =>
  replaceRange(text, start, start + 1 + query.length, token);

/** Puts a command such as "/review" in place of the text's leading command, or in front of a text without one. */
export const insertCommand = (text: string, command: string): TextEdit =>
  replaceRange(text, 0, /^\/[^\s/]*/.exec(text)?.[0].length ?? 0, command);
