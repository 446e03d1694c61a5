import { useLocation, useNavigate } from 'react-router';
import { threadPath } from '~/core/links/threadPath';
import { talkInThread } from '~/speech/store/talkInThread';
import { openTalkDock } from './talkDock';

/** Returns a function that starts talking to a thread: on its page when that is open, else in the talk dock. */
export function useTalkTo() {
  const navigate = useNavigate();
  const location = useLocation();
  return (session: string, title: string, mode: 'dictate' | 'handsFree'): void => {
    const onItsPage = location.pathname === threadPath(session);
    if (onItsPage) talkInThread(navigate, location, session, { title, dictate: mode === 'dictate' });
    else openTalkDock({ session, title, [mode]: Date.now() });
  };
}
