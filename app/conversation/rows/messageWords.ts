import { textToCopy } from '~/conversation/text/markedText';
import type { ContentPart } from '~/conversation/timeline/convertMessage';
import { messageText } from '~/core/model/messages';
import type { MediaPart, ServerMessage } from '~/core/model/messageTypes';
import { joinSharedFiles, quoteOf, splitSharedFiles, trimLines } from '~/core/model/sharedFiles';
import type { Translate } from '~/i18n/runtime';
import { collapseSpaces } from '~/lib/text';

const filesOf = (content: ContentPart[]) => content.flatMap((part) => (part.type === 'files' ? part.paths : []));

/** What quotes of a message show: its words or, without any, what it brings. */
export function messageSummary(t: Translate, content: ContentPart[]): string {
  const media = content.find((part) => part.type === 'media');
  return messageWords(content) || messageToForward(content) || (media ? mediaLabel(t, media) : '');
}

/** What a message says, to be quoted, copied or changed. A person's words are as they came. */
export const messageWords = (content: ContentPart[]): string =>
  trimLines(
    content
      .flatMap((part) => (part.type === 'text' && !part.isNote ? part : []))
      .map(({ text, byPerson }) => (byPerson ? text : textToCopy(text)))
      .join('\n\n'),
  );

/** A message as the user typed it. Servers tell the command that it begins with beside its words, or in them, or both. */
export function typedText(text: string, command?: string): string {
  if (!command) return text;
  const whole = collapseSpaces(command);
  if (collapseSpaces(text).startsWith(whole)) return text;
  const { words, files } = splitSharedFiles(text);
  // The command may hold the words as well, in a single line, with the files or without.
  const told = [text, words].map(collapseSpaces).find((said) => said && whole.endsWith(` ${said}`));
  const begin = told ? whole.slice(0, -told.length - 1) : command;
  return joinSharedFiles([begin, words].filter(Boolean).join(' '), files);
}

/** A message to be sent on: its words, and a line for each of its files. */
export const messageToForward = (content: ContentPart[]): string =>
  joinSharedFiles(messageWords(content), filesOf(content));

/** Only a file goes by its name: those of photos and recordings are made up by the sender's phone. */
export const mediaLabel = (t: Translate, { kind, name }: MediaPart) =>
  (kind === 'file' && name) || t(`thread.media.${kind}`);

/** What a reply quotes of a message that is loaded; empty if that has nothing to quote. */
export function quotedWords(t: Translate, message: ServerMessage): string {
  if (message.retracted) return t('composer.takenBack');
  const media = message.parts.find((part) => part.type === 'media');
  return quoteOf(messageText(message)) || (media ? mediaLabel(t, media) : '');
}

/** A mail that was carried into a thread: who wrote it, and its first words. */
export interface MailFold {
  from: string;
  gist: string;
}

const header = /^\[From ([^\]\r\n]{1,60})\]\s*/;

export function readMailFold(text: string): MailFold | undefined {
  const found = header.exec(text);
  if (!found) return undefined;
  const [gist = ''] = text.slice(found[0].length).split('\n');
  return { from: (found[1] ?? '').trim(), gist: gist.trim() };
}
