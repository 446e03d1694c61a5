import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import { stripBasePath } from '~/core/pairing/serverBase';
import { isBubble } from '~/shell/bubble/bubble';
import { setBackHandler } from '~/shell/overlay/backStack';
import { bubbleBack } from './bubbleBack';
import { goToParent, historyIndex } from './goBack';

/** Answers the phone's back key while no overlay is open. The phone itself steps back in the history. */
export function AndroidBackKey(): null {
  const navigate = useNavigate();
  useEffect(
    () =>
      setBackHandler(() => {
        const path = stripBasePath(location.pathname);
        if (isBubble()) return bubbleBack(navigate, path);
        return historyIndex() === 0 && goToParent(navigate, path);
      }),
    [navigate],
  );
  return null;
}
