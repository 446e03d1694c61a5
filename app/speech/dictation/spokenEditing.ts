import { collapseSpaces, withoutEnd } from '~/lib/text';

const blanks = ' \t';

/** A text with dictated words added at its end. */
export function joinDictated(text: string, words: string): string {
  if (!text.trim()) return words;
  const before = withoutEnd(text, blanks);
  return before.endsWith('\n') || /^[,.?!:;\n]/.test(words) ? before + words : `${before} ${words}`;
}

/** Heard words in the form in which they are compared with phrases. */
export const normalizeCommand = (heard: string) =>
  collapseSpaces(
    heard
      .toLowerCase()
      .replace(/[.,!?]+/g, '')
      .replaceAll('’', "'"),
  );

/** Normalised words that take back what was just said. */
export const cancelPattern = /^(?:cancel|never ?mind|scratch that|start again)$/;

/** Normalised words that end the listening. */
export const stopPattern = /^(?:stop|stop listening|that'?s all|that is all)$/;

const punctuation: [spoken: RegExp, written: string][] = [
  [/[ \t]*\bnew paragraph\b[ \t]*/gi, '\n\n'],
  [/[ \t]*\bnew line\b[ \t]*/gi, '\n'],
  [/\s*\bcomma\b/gi, ','],
  [/\s*\b(?:full stop|period)\b/gi, '.'],
  [/\s*\bquestion mark\b/gi, '?'],
  [/\s*\bexclamation (?:mark|point)\b/gi, '!'],
];

/** Writes spoken punctuation as marks, and begins each sentence after one with a capital. */
export const spokenPunctuation = (text: string) =>
  punctuation
    .reduce((written, [spoken, mark]) => written.replace(spoken, mark), text)
    .replace(/(?:[.?!][ \t]+|\n)[a-z]/g, (start) => start.toUpperCase());

export type VoiceCommand =
  | { kind: 'send' | 'stop' | 'clear' | 'undo' }
  | { kind: 'delete'; phrase: string }
  | { kind: 'text'; text: string; send: boolean };

const wholeCommands = [
  ['send', /^send(?: it| that| now| the message| message)?$/],
  ['stop', stopPattern],
  ['stop', /^cancel$/],
  ['clear', /^(?:clear(?: all| it| everything)?|delete (?:all|everything))$/],
  ['undo', /^(?:undo(?: that)?|delete (?:that|last)|scratch that|never ?mind)$/],
] as const;

const trailingSend = /^(.+?)[ ,.;:!?-]+send (?:it|that|now|the message)[.!]?$/is;

/** What a stretch of dictation asks for. Whatever is no command is text. */
export function parseVoiceCommand(heard: string): VoiceCommand {
  const said = normalizeCommand(heard);
  const whole = wholeCommands.find(([, phrases]) => phrases.test(said));
  if (whole) return { kind: whole[0] };
  if (said.startsWith('delete ')) return { kind: 'delete', phrase: said.slice('delete '.length) };
  const beforeSend = trailingSend.exec(heard.trim())?.[1];
  return { kind: 'text', text: spokenPunctuation(beforeSend ?? heard.trim()), send: beforeSend !== undefined };
}

const asPattern = (word: string) => word.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&').replaceAll("'", "['’]");

/** A text without the last occurrence of a phrase; null when the phrase is not in it. */
export function deleteLastPhrase(text: string, phrase: string): string | null {
  const words = phrase.split(/\s+/).filter(Boolean);
  if (!words.length) return null;
  const wholeWords = `(?<![\\p{L}\\p{N}_])${words.map(asPattern).join('\\s+')}(?![\\p{L}\\p{N}_])[.,!?]?`;
  const last = [...text.matchAll(new RegExp(wholeWords, 'giu'))].at(-1);
  if (!last) return null;
  const before = withoutEnd(text.slice(0, last.index), blanks);
  const after = text.slice(last.index + last[0].length).replace(/^[ \t]+/, '');
  return `${before} ${after}`.replace(/^ | $/g, '').replace(/ +(?=[,.!?])/g, '');
}
