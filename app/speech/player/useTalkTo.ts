import { useLocation, useNavigate } from 'react-router';
import { threadPath } from '~/core/links/threadPath';
import { talkInThread } from '~/speech/store/talkInThread';
import { openTalkDock } from './talkDock';

/** Returns a function that starts talking to a thread: on its page when that is open, else in the talk dock. */
export function useTalkTo() {
  const navigate = useNavigate();
  const location = useLocation();
  return (session: string, title: string, kind: 'dictate' | 'handsFree'): void => {
    const start = { kind, at: Date.now() };
    if (location.pathname === threadPath(session)) talkInThread(navigate, location, session, start, title);
    else openTalkDock({ session, title, start });
  };
}
