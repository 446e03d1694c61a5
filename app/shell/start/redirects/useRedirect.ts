import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { usePaired } from '~/core/pairing/pairingHooks';
import { rememberRoute } from './lastRoute';
import { firstRouteTarget, redirectFrom } from './redirects';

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
