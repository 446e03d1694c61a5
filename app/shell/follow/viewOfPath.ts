import type { DeviceView } from '~/core/api/devices/stage';
import { withoutServer } from '~/core/api/query';
import { baseKeyOf, currentServerBase } from '~/core/pairing/serverBase';
import { threadInPath } from '~/shell/bubble/bubble';

/** Device-specific pages and prompts, which other devices do not follow. */
const ownPlaces = /^\/(pairing|welcome|settings(\/|$)|(about|device|share|new|organiser\/setup)$)/;
const longestPath = 300;

export const isListPath = (path: string) => ['/chats', '/threads', '/messages'].includes(path);

/**
 * The view that other devices can follow, by way of the current server. Undefined for device-specific pages, and for
 * what another server holds, such as a document: its name is not for the current one. Only a thread's id is.
 */
export function viewOfPath(path: string, query = '', home = currentServerBase()): DeviceView | undefined {
  if (ownPlaces.test(path)) return undefined;
  const server = new URLSearchParams(query).get('server');
  const isElsewhere = server !== null && baseKeyOf(server) !== baseKeyOf(home);
  const whole = path + withoutServer(query);
  const reported = whole.length <= longestPath ? whole : path.slice(0, longestPath);
  if (isListPath(path)) return { view: 'list', path: reported };
  if (!path.startsWith('/t/')) return isElsewhere ? undefined : { view: 'page', path: reported };
  const thread = threadInPath(path);
  return thread && { view: 'thread', session: thread.session, path: reported };
}
