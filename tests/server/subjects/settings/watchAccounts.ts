/*
 * Runs the Trakt sign-in and keeps the settings for opening titles and for add-ons. A sign-in goes
 * through two calls: start stores a pending request, and finish clears it and sets the user. The
 * settings have one route for all changes, which applies whatever parts the request contains and
 * answers with the complete settings.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

const suggested = [
  { name: 'Open Archive', address: 'https://archive.addons.example/manifest.json', note: 'Films in the public domain' },
  { name: 'Subtitles', address: 'https://subtitles.addons.example/manifest.json' },
];

/**
 * Builds an add-on from its address alone; nothing is fetched. The parse check comes first because
 * `new URL` would throw an error of its own instead of the 400.
 */
function addonAt(address: string) {
  if (!URL.canParse(address) || !address.endsWith('/manifest.json'))
    throw new HttpError(400, 'that is no manifest address');
  const { host } = new URL(address);
  // A suggested address brings its name along; for any other the host serves as the name.
  const name = suggested.find((one) => one.address === address)?.name ?? host;
  // The host is the id, so two manifests on one host count as the same add-on. `install` is the
  // same address with its http or https scheme replaced by stremio.
  return { id: host, name, address, install: address.replace(/^https?/, 'stremio'), web: `https://${host}/` };
}

const emptyState = () => ({
  /** The Trakt user; empty while nobody is signed in. */
  user: '',
  /** How a sign-in runs. A code counts as entered at the first check. */
  flow: 'device' as 'device' | 'pkce',
  pending: undefined as Json | undefined,
  openIn: [{ id: 'stremio', label: 'Stremio', on: true, mode: 'app', modes: ['app', 'page'] }],
  addons: [] as ReturnType<typeof addonAt>[],
});

type State = ReturnType<typeof emptyState>;

/**
 * Being signed in is derived from the user name, so emptying that is all a sign-out needs.
 */
const account = ({ user, pending }: State) => ({ set_up: true, signed_in: user !== '', user, pending });
const watchSettings = ({ openIn, addons }: State) => ({ open_in: openIn, addons, suggested });

/**
 * Starting again replaces a request that is still pending. The device flow gives a code to type
 * and an interval for checking; the other flow gives a page to open and an address to return to.
 */
function startSignIn(state: State, page: string) {
  const { flow } = state;
  state.pending =
    flow === 'device'
      ? { flow, user_code: '7KQ4M2XD', verification_url: page, interval: 5 }
      : { flow, url: page, redirect_uri: 'http://127.0.0.1:8898/' };
  return state.pending;
}

function finishSignIn(state: State, { address }: Json) {
  // After a successful finish nothing is pending, so calling it again also ends here.
  if (!state.pending) throw new HttpError(409, 'No sign-in is waiting.');
  // In the device flow the first call completes the sign-in, whatever it contains. In the other
  // flow an address without 'code=' is no error: the account comes back still pending.
  if (state.flow === 'device' || String(address).includes('code='))
    Object.assign(state, { user: 'sam', pending: undefined });
  return account(state);
}

/**
 * Each part is optional. The records are keyed by app id, and `remove` takes an add-on's id, which
 * is its host.
 */
interface WatchChange {
  open_in?: Record<string, boolean>;
  open_in_mode?: Record<string, string>;
  addons?: { add?: string; remove?: string };
}

function change(state: State, { open_in, open_in_mode, addons }: WatchChange) {
  for (const app of state.openIn) {
    // `??` lets an explicit false through, while an app that the request does not name keeps its
    // setting.
    app.on = open_in?.[app.id] ?? app.on;
    app.mode = open_in_mode?.[app.id] ?? app.mode;
  }
  const added = addons?.add ? [addonAt(addons.add.trim())] : [];
  // Adding an add-on that is already there first drops the old entry, so ids stay unique and the
  // new one goes to the end. If a request has both `add` and `remove`, only the addition counts;
  // with neither, the filter drops nothing.
  state.addons = [...state.addons.filter(({ id }) => id !== (added[0]?.id ?? addons?.remove)), ...added];
  return watchSettings(state);
}

const adminOnly = { adminOnly: true };

/** The server's Trakt sign-in, the apps in which a title opens, and their add-ons. */
export const watchAccounts = defineSubject({
  features: { trakt: true },
  state: emptyState,
  routes: (state, server) => [
    get('/accounts/trakt', () => account(state), { behind: 'lists' }),
    post('/accounts/trakt/start', () => startSignIn(state, `${server.base}/accounts/trakt/consent`), adminOnly),
    post('/accounts/trakt/finish', ({ body }) => finishSignIn(state, body), adminOnly),
    post('/accounts/trakt/signout', () => account(Object.assign(state, { user: '' })), adminOnly),
    get('/watch/settings', () => watchSettings(state)),
    post('/watch/settings', ({ body }) => change(state, body), adminOnly),
  ],
  // Sets the user directly, so the samples start signed in without a pending request.
  samples: (state) => Object.assign(state, { user: 'sam' }),
});
