import { useEffect, useState } from 'react';
import { normalizeBase } from '~/core/pairing/serverBase';
import { fetchEnrol } from '~/core/pairing/signIn';

const pauseMs = 400;

/** What a server offers to a device that it does not know. */
interface Offer {
  /** Where a new account is made; empty when the server names no place. */
  signup: string;
  /** New devices may ask it to be let in. */
  takesRequests: boolean;
}

const nothing: Offer = { signup: '', takesRequests: false };

/** Asks a server what it offers, once its address has stood still for a moment. */
export function useServerCheck(address: string): Offer {
  const base = normalizeBase(address);
  const [found, setFound] = useState({ base: '', offer: nothing });

  useEffect(() => {
    if (!base) return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      const offer = await fetchEnrol(base).catch(() => null);
      if (!isCurrent || !offer) return;
      setFound({ base, offer: { signup: offer.accounts[0]?.signup ?? '', takesRequests: offer.pair_request } });
    }, pauseMs);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [base]);

  return found.base === base ? found.offer : nothing;
}
