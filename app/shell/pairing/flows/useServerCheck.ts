import { useEffect, useState } from 'react';
import { fetchEnrol } from '~/core/pairing/pair/signIn';
import { normalizeBase } from '~/core/pairing/serverBase';

const pauseMs = 400;

/** What a server offers to a device that it does not know. */
interface Offer {
  /** The sign-up URL; empty if the server has none. */
  signup: string;
  /** The server accepts pairing requests from new devices. */
  takesRequests: boolean;
}

const nothing: Offer = { signup: '', takesRequests: false };

/** Fetches what a server offers, after a pause in typing its address. */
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
