import * as v from 'valibot';
import { type Bridge, fetchBridges } from '~/core/api/people/bridges';
import { currentServerBase } from '~/core/pairing/serverBase';
import { serverStore } from '~/core/pairing/serverStore';
import { validEntries } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { createStore, storedStore } from '~/lib/store';
import { localDay } from '~/lib/time';

export const isLoginUp = (state: string) => ['CONNECTED', 'BACKFILLING'].includes(state);

/** Whether the user has to sign in again. */
export const loginNeedsYou = (state: string) => ['BAD_CREDENTIALS', 'LOGGED_OUT', 'UNKNOWN_ERROR'].includes(state);

/** The bridges with a lapsed sign-in that the user can renew now. */
export const bridgesNeedingYou = (bridges: Bridge[]) =>
  bridges.filter(
    ({ reachable, flows, logins }) => reachable && flows.length > 0 && logins.some(({ state }) => loginNeedsYou(state)),
  );

export const isMessengerBridge = ({ network, name }: Pick<Bridge, 'network' | 'name'>) =>
  ['facebook', 'facebookgo', 'messenger', 'meta'].includes(network) || /messenger|facebook/i.test(name);

const freshMs = 60_000;

interface Reading {
  bridges: Promise<Bridge[] | null>;
  /** When the answer came, in ms; absent while the request runs. */
  at?: number;
}

const latest = serverStore<Reading | undefined>(undefined);

/** The current server's bridges, asked for at most once a minute. Null after a failure, which is remembered like an answer. */
export function loadBridges(): Promise<Bridge[] | null> {
  const known = latest.get();
  if (known && (known.at === undefined || Date.now() - known.at < freshMs)) return known.bridges;

  const bridges = fetchBridges({ at: currentServerBase() })
    .then((answer) => answer.bridges)
    .catch(() => null)
    .finally(() => latest.set((now) => (now?.bridges === bridges ? { ...now, at: Date.now() } : now)));
  latest.set({ bridges });
  return bridges;
}

/** Drops the cached answer. A request that is running still fills the cache. */
export const forgetBridges = () => latest.set((now) => (now?.at === undefined ? now : undefined));

/** The local date on which each bridge's sign-in banner was last dismissed. */
export const dismissedBanners = storedStore('mivora.bridges.dismissed', validEntries(v.string()), {});

const todayKey = () => localDay(new Date());

export const isDismissedToday = (bridge: string, dismissed = dismissedBanners.get()) =>
  own(dismissed, bridge) === todayKey();

/** Hides a bridge's banner until the date changes. */
export function dismissForToday(bridge: string): void {
  const today = todayKey();
  const others = Object.entries(dismissedBanners.get()).filter(([, day]) => day === today);
  dismissedBanners.set({ ...Object.fromEntries(others), [bridge]: today });
}

const signedInNote = createStore('');

/** Leaves the name of a bridge for the list that the user returns to after signing in. */
export const setSignedInNote = (name: string) => signedInNote.set(name);

/** Returns that name once, and the empty text afterwards. */
export function takeSignedInNote(): string {
  const name = signedInNote.get();
  signedInNote.set('');
  return name;
}
