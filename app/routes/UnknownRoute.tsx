import { useLocation } from 'react-router';
import { Redirect } from '~/shell/start/redirects/Redirect';
import { fallbackPathFor } from '~/shell/start/redirects/redirects';

/** Redirects a URL that matches no route. */
export function UnknownRoute() {
  const { pathname, search, hash } = useLocation();
  const place = fallbackPathFor(pathname);
  return <Redirect to={place === '/' ? place : place + search + hash} />;
}
