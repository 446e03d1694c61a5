import type { TimelineItem } from '~/conversation/timeline/timeline';
import type { ChatLine } from '~/core/api/speech/voiceInput';
import type { ServerMessage } from '~/core/model/messageTypes';
import { cut } from '~/lib/text';
import { draftContextLines } from '~/speech/tidy/services';

/** The newest messages that have text and were not taken back, oldest first. */
function newestTexts(items: TimelineItem[], count: number) {
  const found: { message: ServerMessage; text: string }[] = [];
  for (const item of items.toReversed()) {
    if (found.length === count) break;
    if (item.kind !== 'message' || item.retracted || item.message.retracted) continue;
    const texts = item.message.parts.flatMap((part) => (part.type === 'text' ? [part.text] : []));
    const text = texts.join(' ').trim();
    if (text) found.unshift({ message: item.message, text });
  }
  return found;
}

/** The end of a chat, from which the server drafts a reply. */
export const chatContext = (items: TimelineItem[]): ChatLine[] =>
  newestTexts(items, draftContextLines).map(({ message: { role, sender, at }, text }) => ({
    from: role === 'user' ? 'me' : sender?.name || 'them',
    text: cut(text, 2_000),
    ts: at || undefined,
  }));

/** The last few lines of a chat, which tell the server what a message to be tidied is about. */
export const tidyContext = (items: TimelineItem[]): string =>
  newestTexts(items, 4)
    .map(({ message, text }) => `${message.role === 'user' ? 'Me' : 'Them'}: ${cut(text, 300)}`)
    .join('\n');
