import { homeRouteFromRules } from '~/core/device/rules';
import { isPaired } from '~/core/pairing/pairings';
import { isAppPath } from '~/lib/text';
import { asksToPair, lastRoute } from './lastRoute';

export interface Place {
  path: string;
  /** The address's query with its "?", or nothing. */
  query: string;
}

/** Where the app starts instead of home: where the user was last, or else where the device's owner wants it to open. */
export function firstRouteTarget({ path, query }: Place): string {
  if (path !== '/' || query) return '';
  return lastRoute() || (isPaired() ? homeRouteFromRules() : '');
}

interface Visit extends Place {
  /** Where the start leads, as long as the page shows the place that it was opened with. */
  first: string;
  paired: boolean;
  /** The screen makes no sense without a server. */
  needsServer: boolean;
}

/** Where a place leads on to, if the app cannot show it as it is. */
export function redirectFrom({ path, query, first, paired, needsServer }: Visit): string {
  if (path !== '/pairing' && path !== '/approve' && asksToPair(query)) return `/pairing${query}`;
  if (first) return first;
  if (paired || !needsServer) return '';
  return path === '/' ? '/welcome' : '/pairing';
}

/** Where an address that no screen answers leads: links of the web app carry its folder, anything else is home. */
export function knownPlaceFor(path: string): string {
  const inFolder = path.replace(/^\/app(?=\/)/, '');
  return inFolder !== path && isAppPath(inFolder) ? inFolder : '/';
}
