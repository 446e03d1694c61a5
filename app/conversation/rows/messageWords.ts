import { plainText } from '~/conversation/text/markedText';
import type { ContentPart } from '~/conversation/timeline/convertMessage';
import { messageText } from '~/core/thread/messages';
import type { MediaPart, ServerMessage } from '~/core/thread/messageTypes';
import { joinSharedFiles, quoteOf } from '~/core/thread/sharedFiles';
import type { Translate } from '~/i18n/runtime';

/** What quotes of a message show: its words or, without any, the files that it brings. */
export function messageSummary(content: ContentPart[]): string {
  const files = content.flatMap((part) => {
    if (part.type === 'data-files') return part.data.paths;
    return part.type === 'data-media' ? (part.data.name ?? []) : [];
  });
  return messageWords(content) || joinSharedFiles('', files);
}

/** A message's text parts as plain text. */
export const messageWords = (content: ContentPart[], between = '\n'): string =>
  plainText(content.flatMap((part) => (part.type === 'text' ? [part.text] : [])).join(between)).trim();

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
