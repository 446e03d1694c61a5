/** Where a tap on a notification leads. */
export interface Opening {
  to: string;
  /** Start listening at once. */
  listens: boolean;
  /** Another device's request to use this microphone, and the server that it came from. */
  ask?: { id: string; server?: string };
}

/** Parses a notification's route. A server that `isServer` rejects is ignored and never contacted. */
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
