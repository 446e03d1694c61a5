import { createStore, liveReaders } from '~/lib/store';
import { steadyNow } from '~/lib/time';
import { byServer, serverKeyAt } from './byServer';

/** "unpaired": the server refuses this device. "closed": it only keeps its lists from it. */
type ServerStatus = 'offline' | 'unpaired' | 'closed';

/** What requests have learned of each server. Absent while it answers. */
const allMarks = createStore<Readonly<Record<string, ServerStatus | null>>>({});
const marks = byServer<ServerStatus | null>(allMarks, null);
/** When each server was last asked, and has last answered, in ms. */
const askedAt = new Map<string, number>();
const answeredAt = new Map<string, number>();
/** When each server that was away came back. */
const backAt = new Map<string, number>();

const isList = (path: string) => ['/targets', '/sessions/state'].includes(path.split('?')[0] ?? '');

export const noteAsked = (base: string) => void askedAt.set(serverKeyAt(base), steadyNow());
export const lastAskedAt = (base: string) => askedAt.get(serverKeyAt(base)) ?? Number.NEGATIVE_INFINITY;
export const lastBackAt = (base: string) => backAt.get(serverKeyAt(base)) ?? Number.NEGATIVE_INFINITY;
export const lastAnsweredAt = (base: string) => answeredAt.get(serverKeyAt(base)) ?? Number.NEGATIVE_INFINITY;

/** A server has not answered. Whether it still refuses this device, only an answer tells. */
export const noteAway = (base: string) => marks.set(base, (mark) => (mark === 'unpaired' ? mark : 'offline'));

/**
 * Call it when a server refuses this device: "closed" until it is sure that the pairing has ended. The next request that
 * succeeds there takes the mark off.
 */
export const noteRefused = (base: string, mark: 'closed' | 'unpaired') => marks.set(base, mark);

/** The servers, by key, for which a proxy has answered last. */
const proxied = new Set<string>();

/** Only a proxy has answered. That may be about one path, so the server counts as away when it happens again. */
export function noteProxyAnswer(base: string): void {
  if (proxied.has(serverKeyAt(base))) noteAway(base);
  proxied.add(serverKeyAt(base));
}

/** A server has answered a request, with whatever status. */
export function noteAnswer(base: string, path: string, status: number): void {
  const mark = serverStatus(base);
  proxied.delete(serverKeyAt(base));
  // Another server may live at its address, and refuse the credential.
  if (status !== 401) answeredAt.set(serverKeyAt(base), steadyNow());
  if (mark === 'offline') backAt.set(serverKeyAt(base), steadyNow());
  if (status === 403 && isList(path) && mark !== 'unpaired') marks.set(base, 'closed');
  else if (mark === 'offline' || (status < 400 && (mark === 'unpaired' || isList(path)))) marks.forget(base);
}

/** How a server has answered last; null while it does so as usual. */
export const serverStatus = marks.get;
export const useServerStatus = marks.useValue;
/** `serverStatus` for components that show several servers. */
export const statusReaders = liveReaders({ serverStatus }, allMarks);

/**
 * Calls the listener when a server that was away, or refused this device, is back, with whether one has refused it. Returns an
 * unsubscribe function.
 */
export function onServerBack(listener: (hasRefused: boolean) => void): () => void {
  let before = allMarks.get();
  return allMarks.subscribe(() => {
    const now = allMarks.get();
    const back = Object.entries(before).filter(([key]) => !now[key]);
    before = now;
    if (back.length) listener(back.some(([, mark]) => mark === 'unpaired'));
  });
}
