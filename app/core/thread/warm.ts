import { fetchConversationLog } from '~/core/api/conversations/log';
import { cacheThread, dropCachedThread, lastCachedAt } from '~/core/cache/threads';
import { statusOf } from '~/core/model/apiError';
import { readMessages } from '~/core/model/messageTypes';
import type { SessionRow } from '~/core/model/sessionRow';
import { onRoomMessage } from '~/core/native/notify/backgroundNotify';
import { mergedStore, sameServersCheck } from '~/core/servers/serverStore';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { openThread } from '~/core/sessions/seen/seen';
import { refreshSessions } from '~/core/sessions/sessions';
import { highestFirst } from '~/lib/data/lists';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';

const roomsPerPass = 10;
const messagesPerRoom = 30;
/** Together less than the shortest reminder, so that one of another device is known before it is due. */
const [passEveryMs, listEveryMs] = [4 * 60_000, 50_000];
const passDelayMs = 3_000;

/** The rooms to prefetch, in order, with their last activity in seconds. */
const queue = mergedStore<ReadonlyMap<string, number>>(new Map());
/** Each room's last activity at the time it was prefetched. */
const warmed = mergedStore<ReadonlyMap<string, number>>(new Map());
let running = false;

async function warm(session: string, movedAt: number): Promise<void> {
  if (session === openThread() || warmed.get().get(session) === movedAt) return;
  if (movedAt && (await lastCachedAt(session)) >= movedAt) return;
  const isStillWanted = sameServersCheck();
  const log = await fetchConversationLog(session, { priority: 'low' }, { limit: messagesPerRoom });
  if (!isStillWanted()) return;
  warmed.set((times) => new Map(times).set(session, movedAt));
  const messages = readMessages(log.messages);
  if (messages.length) await cacheThread(session, messages, log.older === true);
}

function dequeue() {
  const [first, ...rest] = queue.get();
  queue.set(new Map(rest));
  return first;
}

async function runQueue(): Promise<void> {
  if (running) return;
  running = true;
  for (let next = dequeue(); next; next = dequeue()) {
    const [session, movedAt] = next;
    await warm(session, movedAt).catch(async (error) => {
      // A room sealed in the meantime must not stay cached. Other failures are retried when it is queued again.
      if (statusOf(error) === 423) await dropCachedThread(session);
    });
  }
  running = false;
}

function warmSoon(session: string, movedAt: number): void {
  queue.set((rooms) => new Map(rooms).set(session, Math.max(movedAt, rooms.get(session) ?? 0)));
  void runQueue();
}

/** Prefetches the most recently active rooms, which are likely to be opened next. */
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
  const unsubscribe = onPageVisibility((visible) => {
    if (!visible) return;
    clearTimeout(soon);
    soon = setTimeout(pass, passDelayMs);
  });
  const unlisten = onRoomMessage((session, at) => warmSoon(session, at));
  return () => {
    clearTimeout(soon);
    clearInterval(every);
    unsubscribe();
    unlisten();
  };
}
