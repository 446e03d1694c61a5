import { type Location, type NavigateFunction, useLocation, useNavigate } from 'react-router';
import { threadPath } from '~/core/net/links/threadLinks';
import type { ListenRequest } from '~/core/speech/listenRequest';
import { closeTalkDock, openTalkDock } from './playerSlots';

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

/** Returns a function that starts talking to a thread: on its page when that is open, else in the talk dock. */
export function useTalkTo() {
  const navigate = useNavigate();
  const location = useLocation();
  return (session: string, title: string, kind: 'dictate' | 'handsFree'): void => {
    const start = { kind, at: Date.now() };
    if (location.pathname === threadPath(session)) {
      // Another one may be docked over it.
      closeTalkDock();
      talkInThread(navigate, location, session, start, title);
    } else openTalkDock({ session, title, start });
  };
}
