import type { Location, NavigateFunction } from 'react-router';
import { threadPath } from '~/core/links/threadPath';
import type { ListenRequest } from '~/core/speech/listenRequest';

/** Opens a thread ready to talk. On the thread's own page it adds no entry to the history. */
export function talkInThread(
  navigate: NavigateFunction,
  { pathname, search, hash, state }: Location,
  session: string,
  start: ListenRequest,
  title?: string,
): void {
  const path = threadPath(session);
  if (pathname !== path) void navigate(path, { state: { title, start } });
  else void navigate({ pathname, search, hash }, { replace: true, state: { ...state, start } });
}
