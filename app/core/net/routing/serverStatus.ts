import { isAbort, statusOf } from '~/core/net/apiError';
import { createStore, useStore } from '~/lib/store';

type ServerStatus = 'unpaired' | 'offline';

const marks = createStore<Record<string, ServerStatus>>({});

const refusesLists = (path: string) => ['/targets', '/sessions/state'].includes(path.split('?')[0] ?? '');

function setMark(base: string, mark: ServerStatus | undefined): void {
  if (marks.get()[base] === mark) return;
  marks.set(({ [base]: _, ...others }) => (mark ? { ...others, [base]: mark } : others));
}

/** Notes how a request to another server went: null, or what it failed with. */
export function markServerStatus(base: string, error: unknown, path: string): void {
  const status = statusOf(error) ?? 0;
  if (!error) setMark(base, undefined);
  else if (status === 401 || (status === 403 && refusesLists(path))) setMark(base, 'unpaired');
  else if (status !== 403 && !isAbort(error)) setMark(base, 'offline');
}

/** What the last request to another server said of it, null while it answers. */
export const serverStatusMark = (base: string): ServerStatus | null => marks.get()[base] ?? null;
export const useServerStatusMark = (base: string) => useStore(marks, () => serverStatusMark(base));

/** The mark of a server that has moved follows it. */
export function moveServerStatus(oldBase: string, newBase: string): void {
  const mark = marks.get()[oldBase];
  if (!mark) return;
  setMark(oldBase, undefined);
  setMark(newBase, mark);
}
