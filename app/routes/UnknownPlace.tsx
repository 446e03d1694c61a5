/*
 * Redirects an unmatched address to the place found for its path.
 */
import { useLocation } from 'react-router';
import { Redirect } from '~/shell/start/redirects/Redirect';
import { knownPlaceFor } from '~/shell/start/redirects/redirects';

/** An address that no screen answers. */
export function UnknownPlace() {
  const { pathname, search, hash } = useLocation();
  const place = knownPlaceFor(pathname);
  // Query and hash go along, as in '/a?x=1#b' becoming '/c?x=1#b', except to the home page.
  return <Redirect to={place === '/' ? place : place + search + hash} />;
}
