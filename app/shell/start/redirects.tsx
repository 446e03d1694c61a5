import { useEffect, useState } from 'react';
import { Navigate, useLocation } from 'react-router';
import { homeRouteFromRules } from '~/core/native/rules';
import { usePaired } from '~/core/servers/pairingHooks';
import { isPaired } from '~/core/servers/pairings';
import { readStored, readTab, writeStored, writeTab } from '~/lib/storage';
import { useStore } from '~/lib/store';
import { isAppPath } from '~/lib/text';
import { BootScreen } from '~/shell/brand';
import { isBubble } from '~/shell/bubble/bubble';
import { hasScreen } from '~/shell/nav/hasScreen';
import { covered } from './bootCover';

const key = 'mivora.lastRoute';

/** Whether a query asks to pair this device: only the pairing page may take it, and its code works once. */
function asksToPair(query: string): boolean {
  const keys = new URLSearchParams(query);
  return keys.has('pair') || keys.has('enrol');
}

/**
 * Pairing pages, links that start something, and pages without a screen must never be restored at start. The share page opens
 * by itself while something waits there.
 */
const isRestorable = (route: string) =>
  isAppPath(route) &&
  hasScreen(route) &&
  !/^(\/app)?\/(pairing|approve|share)|[?&](signin|pairtv)=/.test(route) &&
  !asksToPair(/\?.*/.exec(route)?.[0] ?? '');

/** Stores the route that the next start restores. A bubble stores nothing. */
export function rememberRoute(route: string): void {
  if (isBubble() || !isRestorable(route)) return;
  // What the address has asked of a new chat is stored with the words.
  for (const write of [writeStored, writeTab]) write(key, route.replace(/^(\/new)\?.*/, '$1'));
}

/** The last route shown; empty when that is home or unknown. */
function lastRoute(): string {
  const route = readStored(key);
  return route !== '/' && isRestorable(route) ? route : '';
}

interface Address {
  path: string;
  /** The query including its "?", or empty. */
  query: string;
}

/**
 * The browser has loaded the page anew for its Back key, which must lead to home, too, or for its Reload key, after this
 * window has shown home. Another window may have shown something else since.
 */
const isHomeMeant = () =>
  performance
    .getEntriesByType('navigation')
    .some(
      (entry) =>
        entry instanceof PerformanceNavigationTiming &&
        (entry.type === 'back_forward' || (entry.type === 'reload' && readTab(key) === '/')),
    );

/** Where the app starts instead of home: where the user was last, or else where the device's owner wants it to open. */
function firstRouteTarget({ path, query }: Address): string {
  if (path !== '/' || query || isHomeMeant()) return '';
  return lastRoute() || (isPaired() ? homeRouteFromRules() : '');
}

interface Visit extends Address {
  /** The start's redirect target; set only while the location is still the initial one. */
  first: string;
  paired: boolean;
  /** The screen needs a paired server. */
  needsServer: boolean;
}

/** The redirect target for a location; empty if it can be shown. */
function redirectFrom({ path, query, first, paired, needsServer }: Visit): string {
  if (path !== '/pairing' && path !== '/approve' && asksToPair(query)) return `/pairing${query}`;
  if (first) return first;
  if (paired) return '';
  if (path === '/') return '/welcome';
  return needsServer ? '/pairing' : '';
}

/** The target for an unknown path: the same path without the web app's `/app` prefix, or else home. */
export function fallbackPathFor(path: string): string {
  const inFolder = path.replace(/^\/app(?=\/)/, '');
  return inFolder !== path && isAppPath(inFolder) ? inFolder : '/';
}

/** The current location's redirect target, if any. A location that stays is stored for the next start. */
export function useRedirect(needsServer: boolean): string {
  const location = useLocation();
  const paired = usePaired();
  const place = { path: location.pathname, query: location.search };
  const [opened] = useState({ location, target: firstRouteTarget(place) });
  const first = location === opened.location ? opened.target : '';
  const redirect = redirectFrom({ ...place, first, paired, needsServer });

  const route = redirect ? '' : place.path + place.query;
  useEffect(() => rememberRoute(route), [route]);
  return redirect;
}

/** Redirects, replacing the history entry, and shows the boot screen meanwhile. At the start it is there already. */
export function Redirect({ to }: { to: string }) {
  const isCovered = useStore(covered);
  return (
    <>
      {!isCovered && <BootScreen />}
      <Navigate to={to} replace />
    </>
  );
}
