import { quotedWords } from '~/conversation/rows/messageWords';
import { trailingTextIndex } from '~/core/model/messages';
import type { ServerMessage } from '~/core/model/messageTypes';
import type { Translate } from '~/i18n/runtime';
import { clip } from '~/lib/text';
import { toSpeechText } from '~/speech/audioMode/briefing';

/** Longer replies are cut; the whole text is in the conversation. */
const maxLength = 600;

/** A message without the work, and the notes, that lead to its last words. */
function lastWordsOf(message: ServerMessage): ServerMessage {
  const parts = message.parts.slice(0, message.parts.findLastIndex(({ type }) => type === 'text') + 1);
  return parts.length ? { ...message, parts: parts.slice(trailingTextIndex(parts)) } : message;
}

/** What a screen reader is told of a message: what would be read aloud of it, and who wrote it in a chat with people. */
export function announcedWords(t: Translate, message: ServerMessage): string {
  const written = quotedWords(t, lastWordsOf(message));
  // Nothing is read aloud of a reply that is only code.
  const words = toSpeechText(written, maxLength) || clip(written, maxLength);
  const name = message.sender?.name;
  return name && words ? t('common.labelled', { label: name, value: words }) : words;
}
