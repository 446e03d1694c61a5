import type { DeviceView } from '~/core/api/devices/stage';
import { threadInPath } from '~/shell/bubble/bubble';

/** Device-specific pages and prompts, which other devices do not follow. */
const ownPlaces = /^\/(pairing|welcome|settings(\/|$)|(about|device|share|new|organiser\/setup)$)/;
const longestPath = 300;

export const isListPath = (path: string) => ['/chats', '/threads', '/messages'].includes(path);

/** The view reported to other devices for a path; undefined for device-specific pages. */
export function viewOfPath(path: string, query = ''): DeviceView | undefined {
  if (ownPlaces.test(path)) return undefined;
  const whole = path + query;
  const reported = whole.length <= longestPath ? whole : path.slice(0, longestPath);
  if (isListPath(path)) return { view: 'list', path: reported };
  if (!path.startsWith('/t/')) return { view: 'page', path: reported };
  const thread = threadInPath(path);
  return thread && { view: 'thread', session: thread.session, path: reported };
}
