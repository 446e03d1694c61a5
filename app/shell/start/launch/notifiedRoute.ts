/** Where a tap on a notification leads. */
export interface Opening {
  to: string;
  /** The user is to be heard at once. */
  listens: boolean;
  /** The request of another device to hear the user here, and the server that it came from. */
  ask?: { id: string; server?: string };
}

/** Reads the route of a notification. Only an address that `isServer` knows is given anything. */
export function readNotifiedRoute(route: string, isServer: (base: string) => boolean): Opening {
  const { pathname, searchParams } = new URL(route, 'https://app.invalid');
  if (searchParams.get('listen') !== '1') return { to: route, listens: false };
  const named = searchParams.get('server') ?? '';
  const server = named && isServer(named) ? named : undefined;
  const id = searchParams.get('ask');
  return {
    to: server ? `${pathname}?server=${encodeURIComponent(server)}` : pathname,
    listens: true,
    ...(id && (server || !named) && { ask: { id, server } }),
  };
}
