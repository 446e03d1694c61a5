import { serverStore } from '~/core/pairing/serverStore';
import { fetchConversationLog } from '~/core/thread/log';
import { readMessages, type ServerMessage } from '~/core/thread/messageTypes';
import { useStore } from '~/lib/store';

const cutLength = 280;
const ellipsis = /(…|\.\.\.)$/;

const openRows = serverStore<ReadonlySet<string>>(new Set());
/** Each full text, with the recap that it was fetched for: it is out of date once the row has another. */
const fullTexts = serverStore<ReadonlyMap<string, { recap: string; text: string }>>(new Map());

/** Whether a row shows its latest message. It stays open when the list is entered again. */
export const useLatestOpen = (session: string) => useStore(openRows, (open) => open.has(session));

export function toggleLatest(session: string): void {
  const open = new Set(openRows.get());
  if (!open.delete(session)) open.add(session);
  openRows.set(open);
}

/** Whether the server has shortened a recap. */
export const isCutShort = (recap: string) => recap.length >= cutLength || ellipsis.test(recap);

export const longerText = (recap: string, full = '') =>
  full.length > recap.replace(ellipsis, '').length ? full : recap;

/** The whole message behind a recap, once it has been fetched. */
export const useFullText = (session: string, recap: string) =>
  useStore(fullTexts, (texts) => {
    const known = texts.get(session);
    return known?.recap === recap ? known.text : undefined;
  });

const textOf = ({ parts }: ServerMessage) =>
  parts
    .map((part) => (part.type === 'text' ? part.text.trim() : ''))
    .filter(Boolean)
    .join('\n\n');

/** Fetches the whole message behind a recap. After a failure the recap stays. */
export async function fetchLatestText(session: string, recap: string): Promise<void> {
  const log = await fetchConversationLog(session, undefined, { limit: 1 }).catch(() => undefined);
  const text = log && readMessages(log.messages).map(textOf).findLast(Boolean);
  if (text) fullTexts.set((texts) => new Map(texts).set(session, { recap, text }));
}
