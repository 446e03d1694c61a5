import { type NavigateFunction, useLocation, useNavigate } from 'react-router';

/** The settings pages that belong to the page of a group. */
const settingsGroupParents = new Map([
  ['voice', 'speech'],
  ['agents', 'coding'],
  ['presets', 'coding'],
  ['projects', 'coding'],
  ['contacts', 'chats'],
  ['bridges', 'chats'],
  ['personas', 'chats'],
  ['devices', 'device'],
]);

/** The parent of a route; undefined for home, and for the welcome page, to which home leads a new user. */
export function parentRoute(address: string): string | undefined {
  const path = address.replace(/\/+$/, '');
  if (!path || path === '/welcome') return undefined;
  const [, thread] = /^(\/t\/[^/]+)\/agents\/[^/]+$/.exec(path) ?? [];
  if (thread) return thread;
  const [, section, page = ''] = /^\/(organiser|settings|people)\/(.*)$/.exec(path) ?? [];
  if (!section) return '/';
  const group = section === 'settings' && settingsGroupParents.get(page);
  return group ? `/settings/${group}` : `/${section}`;
}

/** The number of app entries before the current one in the history; at 0, going back would leave the app. */
export function historyIndex(): number {
  const state: unknown = globalThis.history?.state;
  const index = typeof state === 'object' && state !== null && 'idx' in state ? state.idx : 0;
  return typeof index === 'number' ? index : 0;
}

/** Navigates to the parent of a page that was opened directly. Returns false if there is none. */
export function goToParent(navigate: NavigateFunction, path: string, parent = parentRoute(path)): boolean {
  if (!parent) return false;
  // Replaces the entry, so that going up does not grow the history.
  void navigate(parent, { replace: true });
  return true;
}

/** Returns a function that goes back in the app's history, or else to the parent; the parent route if none is given. */
export function useGoBack(parent?: string): () => void {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  return () => {
    if (historyIndex() > 0) void navigate(-1);
    else goToParent(navigate, pathname, parent);
  };
}
