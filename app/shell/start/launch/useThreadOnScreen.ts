import { useLocation, useNavigate } from 'react-router';
import { threadInPath } from '~/shell/bubble/bubble';

/** The thread on screen, and how to enter its page once more so that it listens to the user. */
export function useThreadOnScreen() {
  const navigate = useNavigate();
  const { pathname, search, hash, state } = useLocation();
  return {
    session: threadInPath(pathname)?.session ?? '',
    listenAgain: (assist: number) =>
      void navigate({ pathname, search, hash }, { replace: true, state: { ...state, assist } }),
  };
}
