import { useLocation, useNavigate } from 'react-router';
import type { ListenRequest } from '~/core/speech/listenRequest';
import { threadInPath } from '~/shell/bubble/bubble';

/** The open thread, and a function that re-enters its page so that it starts listening. */
export function useThreadOnScreen() {
  const navigate = useNavigate();
  const { pathname, search, hash, state } = useLocation();
  return {
    session: threadInPath(pathname)?.session ?? '',
    listenAgain: (start: ListenRequest) =>
      void navigate({ pathname, search, hash }, { replace: true, state: { ...state, start } }),
  };
}
