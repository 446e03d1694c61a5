import { isAbort, statusOf } from '~/core/net/apiError';
import { createStore, useStore } from '~/lib/store';

type ServerStatus = 'unpaired' | 'offline';

const marks = createStore<Record<string, ServerStatus>>({});

const refusesLists = (path: string) => ['/targets', '/sessions/state'].includes(path.split('?')[0] ?? '');

function setMark(base: string, mark: ServerStatus | undefined): void {
  if (marks.get()[base] === mark) return;
  marks.set(({ [base]: _, ...others }) => (mark ? { ...others, [base]: mark } : others));
}

/** Records the outcome of a request to another server: null, or the error. */
export function markServerStatus(base: string, error: unknown, path: string): void {
  const status = statusOf(error) ?? 0;
  if (!error) setMark(base, undefined);
  else if (status === 401 || (status === 403 && refusesLists(path))) setMark(base, 'unpaired');
  else if (status !== 403 && !isAbort(error)) setMark(base, 'offline');
}

/** Another server's status after its last request; null while it responds. */
export const serverStatusMark = (base: string): ServerStatus | null => marks.get()[base] ?? null;
export const useServerStatusMark = (base: string) => useStore(marks, () => serverStatusMark(base));

/** Carries a server's status over to its new address. */
export function moveServerStatus(oldBase: string, newBase: string): void {
  const mark = marks.get()[oldBase];
  if (!mark) return;
  setMark(oldBase, undefined);
  setMark(newBase, mark);
}
