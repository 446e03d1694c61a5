import { useEffect, useEffectEvent } from 'react';
import { type Location, useLocation, useNavigate } from 'react-router';

/**
 * Hands over what a link wants to start, also one that comes while the page is open, and takes it out of the address:
 * neither Back nor the next start may start it again. `take` gets an empty text for a parameter that is missing,
 * and the state of the history entry.
 */
export function useTakenParams<Name extends string>(
  names: Name[],
  take: (values: Record<Name, string>, state: unknown) => void,
): void {
  const location = useLocation();
  const navigate = useNavigate();
  const read = useEffectEvent((address: Location) => {
    const params = new URLSearchParams(address.search);
    const entries = names.map((name) => [name, params.get(name) ?? '']);
    if (!entries.some(([, value]) => value)) return;
    for (const name of names) params.delete(name);
    void navigate({ ...address, search: String(params) }, { replace: true, state: address.state });
    take(Object.fromEntries(entries), address.state);
  });
  useEffect(() => read(location), [location]);
}
