import { homeRouteFromRules } from '~/core/device/rules';
import { isPaired } from '~/core/pairing/pairings';
import { isBridgedSession } from '~/core/sessions/ids';
import { isAppPath } from '~/lib/text';
import { threadInPath } from '~/shell/bubble/bubble';
import { asksToPair, lastRoute } from './lastRoute';

export interface Place {
  path: string;
  /** The query including its "?", or empty. */
  query: string;
}

/** Where the app starts instead of home: where the user was last, or else where the device's owner wants it to open. */
export function firstRouteTarget({ path, query }: Place): string {
  if (path !== '/' || query) return '';
  return lastRoute() || (isPaired() ? homeRouteFromRules() : '');
}

interface Visit extends Place {
  /** The start's redirect target; set only while the location is still the initial one. */
  first: string;
  paired: boolean;
  /** The screen needs a paired server. */
  needsServer: boolean;
}

/** The redirect target for a location; empty if it can be shown. */
export function redirectFrom({ path, query, first, paired, needsServer }: Visit): string {
  if (path !== '/pairing' && path !== '/approve' && asksToPair(query)) return `/pairing${query}`;
  if (first) return first;
  if (paired) return '';
  const thread = threadInPath(path)?.session;
  if (path === '/' || (thread && !isBridgedSession(thread))) return '/welcome';
  return needsServer ? '/pairing' : '';
}

/** The target for an unknown path: the same path without the web app's `/app` prefix, or else home. */
export function fallbackPathFor(path: string): string {
  const inFolder = path.replace(/^\/app(?=\/)/, '');
  return inFolder !== path && isAppPath(inFolder) ? inFolder : '/';
}
