import * as v from 'valibot';
import { type Bridge, type BridgeLogin, fetchBridges } from '~/core/api/people/bridges';
import { byServer, serverKeyAt } from '~/core/net/routing/byServer';
import { changesOver } from '~/core/net/routing/changesOver';
import { serversInUse } from '~/core/servers/pairings';
import { mergedStore } from '~/core/servers/serverStore';
import { validEntries } from '~/lib/data/fields';
import { own, sameJson } from '~/lib/data/records';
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

const changes = changesOver<Bridge[]>();

/** A server's bridges, with what was changed here. */
export const useWithChanges = changes.useOver;

export const readBridges = (server: string, signal?: AbortSignal) =>
  changes.read(server, async () => (await fetchBridges({ server, signal })).bridges);

const changeBridge = (server: string, id: string, change: (bridge: Bridge) => Bridge) =>
  changes.note(server, (bridges) => bridges.map((bridge) => (bridge.id === id ? change(bridge) : bridge)));

export const noteSignedOut = (server: string, bridge: string, login: string) =>
  changeBridge(server, bridge, (now) => ({ ...now, logins: now.logins.filter(({ id }) => id !== login) }));

/** Shows a bridge as its server has answered new keys, in place of what was read of it before. */
export function noteSetUp(server: string, bridge: Bridge): void {
  const before = changes.now(server)?.find(({ id }) => id === bridge.id);
  changeBridge(server, bridge.id, (now) => (now.setup?.needed || sameJson(now, before) ? bridge : now));
}

/**
 * Shows the account that the user has just signed in to as being connected: one that needed them before, or a new one,
 * which has no id yet. `before` is the bridge as it was then.
 */
export function noteSignedIn(server: string, before: Bridge): void {
  const connecting = { state: 'CONNECTING', message: '', error: '' };
  const lapsed = before.logins.filter(({ state }) => loginNeedsYou(state));
  // Of several, only the server knows which it was.
  if (lapsed.length > 1) return;
  const added: BridgeLogin = { id: '', name: before.name, ...connecting, since: undefined, profile: undefined };
  changeBridge(server, before.id, (now) => {
    if (lapsed.length > 0) {
      const logins = now.logins.map((login) => (loginNeedsYou(login.state) ? { ...login, ...connecting } : login));
      return { ...now, logins };
    }
    return now.logins.length > before.logins.length ? now : { ...now, logins: [...now.logins, added] };
  });
}

const freshMs = 60_000;

interface Reading {
  bridges: Promise<Bridge[] | null>;
  /** When the answer came, in ms; absent while the request runs. */
  at?: number;
}

const latest = byServer<Reading | undefined>(mergedStore({}), undefined);

function loadLatest(server: string): Reading['bridges'] {
  const known = latest.get(server);
  if (known && (known.at === undefined || Date.now() - known.at < freshMs)) return known.bridges;

  const bridges = readBridges(server)
    .catch(() => null)
    .finally(() => latest.set(server, (now) => (now?.bridges === bridges ? { ...now, at: Date.now() } : now)));
  latest.set(server, { bridges });
  return bridges;
}

/** A server's bridges, asked for at most once a minute. Null after a failure, which is remembered like an answer. */
export async function loadBridges(server: string): Promise<Bridge[] | null> {
  const bridges = await loadLatest(server);
  return bridges && changes.over(server, bridges);
}

/** Drops a server's cached answer. A request that is running still fills the cache. */
export const forgetBridges = (server: string) => latest.set(server, (now) => (now?.at === undefined ? now : undefined));

/** The local date on which each sign-in banner was last dismissed. */
export const dismissedBanners = storedStore('mivora.bridges.dismissed', validEntries(v.string()), {});

/** The only server needs no name. */
const bannerKey = (server: string, bridge: string) =>
  serversInUse().length > 1 ? `${serverKeyAt(server)} ${bridge}` : bridge;

const todayKey = () => localDay(new Date());

export const isDismissedToday = (server: string, bridge: string, dismissed = dismissedBanners.get()) =>
  own(dismissed, bannerKey(server, bridge)) === todayKey();

/** Hides the banner of a server's bridge until the date changes. */
export function dismissForToday(server: string, bridge: string): void {
  const today = todayKey();
  const others = Object.entries(dismissedBanners.get()).filter(([, day]) => day === today);
  dismissedBanners.set({ ...Object.fromEntries(others), [bannerKey(server, bridge)]: today });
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
