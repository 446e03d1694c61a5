import { baseKeyOf } from '~/core/pairing/serverBase';
import { createStore, useStore } from '~/lib/store';
import { steadyNow } from '~/lib/time';

/** "unpaired": the server refuses this device, or keeps its lists from it. */
type ServerStatus = 'offline' | 'unpaired';

/** What requests have learned of each server, by its key. Absent while it answers. */
const marks = createStore<Readonly<Record<string, ServerStatus>>>({});
/** When each server was last asked, and has last answered, in ms. */
const askedAt = new Map<string, number>();
const answeredAt = new Map<string, number>();

const isList = (path: string) => ['/targets', '/sessions/state'].includes(path.split('?')[0] ?? '');

function setMark(base: string, mark: ServerStatus | undefined): void {
  const key = baseKeyOf(base);
  if (marks.get()[key] === mark) return;
  marks.set(({ [key]: _, ...others }) => (mark ? { ...others, [key]: mark } : others));
}

export const noteAsked = (base: string) => void askedAt.set(baseKeyOf(base), steadyNow());
export const lastAskedAt = (base: string) => askedAt.get(baseKeyOf(base)) ?? Number.NEGATIVE_INFINITY;
export const lastAnsweredAt = (base: string) => answeredAt.get(baseKeyOf(base)) ?? Number.NEGATIVE_INFINITY;

/** A server has not answered. */
export const noteAway = (base: string) => setMark(base, 'offline');

/** The servers, by key, for which a proxy has answered last. */
const proxied = new Set<string>();

/** Only a proxy has answered. That may be about one path, so the server counts as away when it happens again. */
export function noteProxyAnswer(base: string): void {
  if (proxied.has(baseKeyOf(base))) noteAway(base);
  proxied.add(baseKeyOf(base));
}

/** A server has answered a request, with whatever status. */
export function noteAnswer(base: string, path: string, status: number): void {
  const mark = serverStatus(base);
  proxied.delete(baseKeyOf(base));
  answeredAt.set(baseKeyOf(base), steadyNow());
  if (status === 403 && isList(path)) setMark(base, 'unpaired');
  else if (mark === 'offline' || (mark === 'unpaired' && isList(path) && status < 400)) setMark(base, undefined);
}

/** A server refuses this device, or takes it again. A 401 alone doesn't say so: it may be about one request. */
export function noteRefusal(base: string, refuses: boolean): void {
  if (refuses) setMark(base, 'unpaired');
  else if (serverStatus(base) === 'unpaired') setMark(base, undefined);
}

/** How a server has answered last; null while it does so as usual. */
export const serverStatus = (base: string): ServerStatus | null => marks.get()[baseKeyOf(base)] ?? null;
export const useServerStatus = (base: string) => useStore(marks, () => serverStatus(base));
/** The same for all servers that don't answer as usual, by their keys. */
export const useServerMarks = () => useStore(marks);

/** Calls the listener when the status of any server changes. Returns an unsubscribe function. */
export const onServerStatus = marks.subscribe;

/** Calls the listener when a server that was away, or refused this device, is back. Returns an unsubscribe function. */
export function onServerBack(listener: () => void): () => void {
  let before = marks.get();
  return marks.subscribe(() => {
    const now = marks.get();
    const isBack = Object.keys(before).some((key) => !now[key]);
    before = now;
    if (isBack) listener();
  });
}

/** Carries a server's status over to its new address. */
export function moveServerStatus(oldBase: string, newBase: string): void {
  const mark = serverStatus(oldBase);
  if (!mark) return;
  setMark(oldBase, undefined);
  setMark(newBase, mark);
}
