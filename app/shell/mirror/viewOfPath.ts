import { useEffect, useRef } from 'react';
import { type DeviceView, reportView } from '~/core/api/devices/stage';
import { withoutServer } from '~/core/net/call';
import { threadInPath } from '~/core/net/links/threadLinks';
import { linkedServer } from '~/core/net/routing/byServer';
import { baseKeyOf, currentServerBase } from '~/core/servers/serverBase';

/** Device-specific pages and prompts, which other devices do not mirror. */
const ownPlaces = /^\/(pairing|welcome|settings(\/|$)|(about|device|share|new|organiser\/setup)$)/;
const longestPath = 300;

export const isListPath = (path: string) => ['/chats', '/threads', '/messages'].includes(path);

/**
 * The view that other devices can mirror, by way of the current server. Undefined for device-specific pages, and for
 * what another server holds, such as a document: its name is not for the current one. Only a thread's id is.
 */
export function viewOfPath(path: string, query = '', home = currentServerBase()): DeviceView | undefined {
  if (ownPlaces.test(path)) return undefined;
  const server = linkedServer(new URLSearchParams(query).get('server'));
  const isElsewhere = server !== '' && baseKeyOf(server) !== baseKeyOf(home);
  const whole = path + withoutServer(query);
  const reported = whole.length <= longestPath ? whole : path.slice(0, longestPath);
  if (isListPath(path)) return { view: 'list', path: reported };
  if (!path.startsWith('/t/')) return isElsewhere ? undefined : { view: 'page', path: reported };
  const thread = threadInPath(path);
  return thread && { view: 'thread', session: thread.session, path: reported };
}

/** Reports this device's view to the devices that mirror it, except while it mirrors another one itself. */
export function useViewReport(path: string, query: string, enabled: boolean, paused: boolean): void {
  const reported = useRef('');
  useEffect(() => {
    if (paused) reported.current = '';
    const view = enabled && !paused ? viewOfPath(path, query) : undefined;
    if (!view) return;
    const key = [view.view, view.session, view.path].join('|');
    if (key === reported.current) return;
    reported.current = key;
    reportView(view).catch(() => {
      // The next navigation reports again.
      if (reported.current === key) reported.current = '';
    });
  }, [path, query, enabled, paused]);
}
