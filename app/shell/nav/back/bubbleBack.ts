import type { NavigateFunction } from 'react-router';
import { bubbleOwns, threadInPath } from '~/shell/bubble/bubble';
import { parentRoute } from './parentRoute';

/** The back key in a bubble: from a page of its thread to the thread. Everything else is left to the phone. */
export function bubbleBack(navigate: NavigateFunction, path: string): boolean {
  const parent = parentRoute(path);
  if (!parent || threadInPath(parent)?.rest !== '') return false;
  const server = new URLSearchParams(location.search).get('server');
  const query = server ? `?server=${encodeURIComponent(server)}` : '';
  if (!bubbleOwns(parent, query)) return false;
  void navigate(parent + query, { replace: true });
  return true;
}
