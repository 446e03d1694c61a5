import { fetchEnrol } from '~/core/pairing/pair/signIn';
import { normalizeBase } from '~/core/pairing/serverBase';
import { type Load, useLoad } from '~/lib/async/useLoad';

/** What a server offers to a device that it does not know. */
export type ServerOffer = Load<Awaited<ReturnType<typeof fetchEnrol>>>;

/** Fetches what a server offers, after a pause in typing its address. */
export function useServerCheck(address: string): ServerOffer {
  const base = normalizeBase(address);
  return useLoad(base || null, (signal) => fetchEnrol(base, signal), { debounceMs: 400 });
}
