import { useLayoutEffect } from 'react';
import { setSettingsRouting } from '~/core/net/routing/pinnedServers';

const isSettingsPage = (path: string) => /^\/settings(\/|$)/.test(path) || path === '/organiser/setup';

/** Routes the settings pages' requests to the server whose settings they show. Runs before the pages' own effects. */
export function useSettingsRouting(path: string): void {
  const open = isSettingsPage(path);
  useLayoutEffect(() => setSettingsRouting(open), [open]);
}
