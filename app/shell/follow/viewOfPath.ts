import type { DeviceView } from '~/core/api/devices/stage';
import { threadInPath } from '~/shell/bubble/bubble';

/** Places that belong to a device or ask something of its user: no other device follows there. */
const ownPlaces = /^\/(pairing|welcome|settings(\/|$)|(about|device|share|new|organiser\/setup)$)/;
const longestPath = 300;

export const isListPath = (path: string) => ['/chats', '/threads', '/messages'].includes(path);

/** A place of the app as other devices are told of it; nothing for those that are this device's own. */
export function viewOfPath(path: string, query = ''): DeviceView | undefined {
  if (ownPlaces.test(path)) return undefined;
  const whole = path + query;
  const told = whole.length <= longestPath ? whole : path.slice(0, longestPath);
  if (isListPath(path)) return { view: 'list', path: told };
  if (!path.startsWith('/t/')) return { view: 'page', path: told };
  const thread = threadInPath(path);
  return thread && { view: 'thread', session: thread.session, path: told };
}
