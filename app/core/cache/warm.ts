import { onRoomMessage } from '~/core/native/notify/backgroundNotify';
import { statusOf } from '~/core/net/apiError';
import { openThread } from '~/core/notices/seen';
import { isRoom } from '~/core/sessions/rowKinds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { refreshSessions } from '~/core/sessions/sessions';
import { fetchConversationLog } from '~/core/thread/log';
import { readMessages } from '~/core/thread/messageTypes';
import { highestFirst } from '~/lib/data/lists';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';
import { listsForgotten } from './lists';
import { cacheThread, dropCachedThread, lastCachedAt } from './threads';

const roomsPerPass = 10;
const messagesPerRoom = 30;
const passEveryMs = 5 * 60_000;
const listEveryMs = 60_000;
const passDelayMs = 3_000;

/** The rooms to fetch, in this order, and when each last moved in seconds. */
const queue = new Map<string, number>();
/** When each room had last moved as it was fetched. */
const warmed = new Map<string, number>();
let running = false;

listsForgotten.subscribe(() => {
  queue.clear();
  warmed.clear();
});

async function warm(session: string, movedAt: number): Promise<void> {
  if (session === openThread() || warmed.get(session) === movedAt) return;
  if (movedAt && (await lastCachedAt(session)) >= movedAt) return;
  const log = await fetchConversationLog(session, { priority: 'low' }, { limit: messagesPerRoom });
  warmed.set(session, movedAt);
  const messages = readMessages(log.messages);
  if (messages.length) await cacheThread(session, messages, log.older === true);
}

async function runQueue(): Promise<void> {
  if (running) return;
  running = true;
  for (const [session, movedAt] of queue) {
    queue.delete(session);
    await warm(session, movedAt).catch(async (error) => {
      // A room that was sealed meanwhile must leave no copy; any other is tried when it is queued again.
      if (statusOf(error) === 423) await dropCachedThread(session);
    });
  }
  running = false;
}

function warmSoon(session: string, movedAt: number): void {
  queue.set(session, Math.max(movedAt, queue.get(session) ?? 0));
  void runQueue();
}

/** Fetches the latest messages of the rooms that moved last: they are likely to be opened next. */
export function warmRooms(rows: SessionRow[]): void {
  const rooms = rows.filter((row) => isRoom(row) && !row.sealed && !row.archived && row.at);
  const newest = highestFirst(rooms, ({ at = 0 }) => at).slice(0, roomsPerPass);
  for (const { session, at = 0 } of newest) warmSoon(session, at);
}

async function pass(): Promise<void> {
  if (!isPageVisible()) return;
  const rows = await refreshSessions(listEveryMs).catch(() => undefined);
  if (rows) warmRooms(rows);
}

/** Keeps the chats with people ready to open, while the page is visible. Returns an unsubscribe function. */
export function startRoomWarming(): () => void {
  let soon = setTimeout(pass, passDelayMs);
  const every = setInterval(pass, passEveryMs);
  const unfollow = onPageVisibility((visible) => {
    if (!visible) return;
    clearTimeout(soon);
    soon = setTimeout(pass, passDelayMs);
  });
  const unlisten = onRoomMessage((session, at) => warmSoon(session, at));
  return () => {
    clearTimeout(soon);
    clearInterval(every);
    unfollow();
    unlisten();
  };
}
