import * as v from 'valibot';
import { useNow } from '~/lib/clock';
import { validEntries } from '~/lib/data/fields';
import { derivedStore, storedStore, useStore } from '~/lib/store';
import { nowSeconds, steadyNow } from '~/lib/time';
import { byServer } from './byServer';
import { homeServer, threadServer } from './threadServers';

/** How many seconds this device's clock is ahead of each server's. */
const differences = storedStore('mivora.chat.clockAhead', validEntries(v.number()), {});
const ahead = byServer<number>(differences, 0);

/** A token that changes when a server's clock turns out to differ. */
export const clockChanges = derivedStore([differences]);

/** So exactly is a server's clock known, in seconds. A smaller difference may be the time that the answer took. */
export const clockSlack = 10;

/** Call it with the time that a server has told, and the device's own when it was asked, both in seconds. */
export function noteServerTime(base: string, at: number, askedAt: number): void {
  // Nobody knows when a slow answer was written.
  if (nowSeconds() - askedAt >= clockSlack) return;
  const difference = Math.round(askedAt - at);
  if (Math.abs(difference) < clockSlack) ahead.forget(base);
  else if (Math.abs(difference - ahead.get(base)) >= clockSlack) ahead.set(base, difference);
}

/** Lists ask for every row; hardly any device's clock differs. */
const isExact = () => Object.keys(differences.get()).length === 0;

const aheadOfThread = (session: string) => (isExact() ? 0 : ahead.get(threadServer(session) ?? homeServer() ?? ''));

/** The present time in ms on the clock of the server at an address. What that server shall do later counts from it. */
export const serverTimeAt = (server: string): number => Date.now() - ahead.get(server) * 1_000;

/**
 * The present time in ms on the clock of a thread's server; without a thread, of the current one. What is compared with
 * its times is marked with this one.
 */
export const serverTime = (session = ''): number => Date.now() - aheadOfThread(session) * 1_000;

/** The time on the clock of a thread's server at a moment that `steadyNow` has told, in ms. */
export const serverTimeOf = (session: string, at: number): number => serverTime(session) - (steadyNow() - at);

/** A time of this device, in seconds, on the clock of a thread's server. */
export const inServerTime = (session: string, seconds = nowSeconds()): number => seconds - aheadOfThread(session);

/** The present time in seconds on the clock of a thread's server, for ages on screen. */
export const useServerNow = (stepSeconds: number, session: string): number =>
  useNow(stepSeconds) - useStore(differences, () => aheadOfThread(session));

/** The present time in seconds on the clock of the server at an address, for ages on screen. */
export const useServerNowAt = (stepSeconds: number, server: string): number =>
  useNow(stepSeconds) - ahead.useValue(server);
