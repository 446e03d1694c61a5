import { useLocation } from 'react-router';
import { fallbackPathFor, Redirect } from '~/shell/start/redirects';

/** Redirects a URL that matches no route. */
export function UnknownRoute() {
  const { pathname, search, hash } = useLocation();
  const place = fallbackPathFor(pathname);
  return <Redirect to={place === '/' ? place : place + search + hash} />;
}
