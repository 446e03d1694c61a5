import { useLayoutEffect } from 'react';
import { setSettingsRouting } from '~/core/net/routing/pinnedServers';

const isSettingsPage = (path: string) => /^\/settings(\/|$)/.test(path) || path === '/organiser/setup';

/** Lets the settings pages ask the server whose settings they show. It is in force before a page's own effects run. */
export function useSettingsRouting(path: string): void {
  const open = isSettingsPage(path);
  useLayoutEffect(() => setSettingsRouting(open), [open]);
}
