import { useEffect } from 'react';
import { type NavigateFunction, useNavigate } from 'react-router';
import { threadInPath } from '~/core/net/links/threadLinks';
import { isPaired } from '~/core/servers/pairings';
import { readSecure } from '~/core/servers/secureStorage';
import { openPath } from '~/core/servers/serverBase';
import { bubbleOwns, isBubble } from '~/shell/bubble/bubble';
import { setBackHandler } from '~/shell/overlay/backStack';
import { goToParent, historyIndex, parentRoute } from './goBack';

/** Home leads whoever still waits to join their first server back to the page that says so. */
const isHomeForNow = (path: string) =>
  path === '/pairing' && !isPaired() && readSecure('mivora.chat.joinPending') !== '';

/** Handles the phone's back key while no overlay is open. Ordinary history steps are left to the phone. */
export function AndroidBackKey(): null {
  const navigate = useNavigate();
  useEffect(
    () =>
      setBackHandler(() => {
        const path = openPath();
        if (isBubble()) return bubbleBack(navigate, path);
        return historyIndex() === 0 && !isHomeForNow(path) && goToParent(navigate, path);
      }),
    [navigate],
  );
  return null;
}

/** The back key in a bubble goes from a thread's subpage to the thread. Everything else is left to the phone. */
function bubbleBack(navigate: NavigateFunction, path: string): boolean {
  const parent = parentRoute(path);
  if (!parent || threadInPath(parent)?.rest !== '') return false;
  const server = new URLSearchParams(location.search).get('server');
  const query = server ? `?server=${encodeURIComponent(server)}` : '';
  if (!bubbleOwns(parent, query)) return false;
  void navigate(parent + query, { replace: true });
  return true;
}
