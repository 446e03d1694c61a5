import * as v from 'valibot';
import { useNow } from '~/lib/clock';
import { validEntries } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { byServer } from './byServer';
import { homeServer, threadServer } from './threadServers';

/** How many seconds this device's clock is ahead of each server's. */
const ahead = byServer<number>(storedStore('mivora.chat.clockAhead', validEntries(v.number()), {}), 0);

/** A smaller difference may be the time that the answer took. */
const leastDifference = 10;

/** Call it with the time that a server has told, and the device's own when it was asked, both in seconds. */
export function noteServerTime(base: string, at: number, askedAt: number): void {
  const difference = Math.round(askedAt - at);
  ahead.set(base, Math.abs(difference) < leastDifference ? 0 : difference);
}

const aheadOfThread = (session: string) => ahead.get(threadServer(session) ?? homeServer() ?? '');

/** The present time in ms on the clock of a thread's server. What is compared with its times is marked with this one. */
export const serverTime = (session: string): number => Date.now() - aheadOfThread(session) * 1_000;

/** The same in seconds, for ages on screen. */
export const useServerNow = (stepSeconds: number, session: string): number =>
  useNow(stepSeconds) - aheadOfThread(session);
