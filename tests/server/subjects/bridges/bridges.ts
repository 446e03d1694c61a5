/*
 * Maps the bridge routes onto `BridgeState` and builds the bridges for the samples. A sign-in
 * starts from a bridge and a flow id; after that it is polled, given values or cancelled by its
 * own id, and the bridge in the path is not looked at. Logging out and setting up change the
 * bridge and return it whole.
 */
import { nowSeconds } from '~/lib/time';
import { get, post } from '../../http/route';
import { samplePicture } from '../../media';
import { defineSubject } from '../../subject';
import { BridgeState, type SampleBridge } from './BridgeState';
import { loginFlows } from './loginFlows';

/** A reachable bridge with its logins' states by id, and its ways to sign in by flow id. */
export const sampleBridge = (
  id: string,
  name: string,
  logins: Record<string, string>,
  flows = ['qr'],
): SampleBridge => ({
  id,
  name,
  network: id,
  reachable: true,
  flows: flows.map((flow) => ({ id: flow, name: loginFlows[flow]?.name, description: loginFlows[flow]?.description })),
  logins: Object.entries(logins).map(([login, state]) => ({ id: login, state })),
});

/**
 * Builds new objects on each call, because a logout, a setup or a finished sign-in changes them in
 * place.
 */
function sampleBridges(): SampleBridge[] {
  // `fields` is spread last so that it can override the connected state, as `lapsed` does for
  // Telegram. `days` counts back from now: 41 days are 3,542,400 seconds.
  const login = (id: string, name: string, days: number, profile: object, fields = {}) => ({
    id,
    name,
    state: 'CONNECTED',
    since: nowSeconds() - days * 86_400,
    profile,
    ...fields,
  });
  const keys = {
    instructions: 'Create an application at https://developers.example.org/apps and copy its two keys here.',
    url: 'https://developers.example.org/apps',
    fields: [
      { id: 'api_id', name: 'Application ID', pattern: '[0-9]+' },
      { id: 'api_hash', name: 'Application secret' },
    ],
  };
  const lapsed = { state: 'LOGGED_OUT', error: 'The session was ended from another device.' };
  // Together these offer all six flows of `loginFlows`, with one lapsed login and one unreachable
  // bridge. Where `logins` is given, it replaces the list from `sampleBridge`, whose entries have
  // only an id and a state.
  return [
    {
      ...sampleBridge('signal', 'Signal', {}),
      logins: [login('signal-ada', 'Ada', 41, { phone: '+44 7700 900123', avatar: '/bridges/signal/avatar/ada' })],
    },
    {
      ...sampleBridge('whatsapp', 'WhatsApp', {}, ['qr', 'phone']),
      logins: [
        login('whatsapp-private', 'Private', 12, { phone: '+44 7700 900123' }),
        login('whatsapp-work', 'Work', 3, { phone: '+44 7700 900456' }),
      ],
    },
    {
      ...sampleBridge('telegram', 'Telegram', {}, ['phone']),
      logins: [login('telegram-ada', 'Ada', 1, { username: 'ada_rows' }, lapsed)],
      setup: { ...keys, needed: false },
    },
    sampleBridge('meta', 'Messenger', {}, ['cookies', 'password', 'qr', 'emoji']),
    sampleBridge('teams', 'Teams', {}, ['link']),
    { ...sampleBridge('discord', 'Discord', {}), reachable: false, error: 'The bridge has not answered since 06:10.' },
  ];
}

/** What connects the server to the chat networks, and the sign-ins to them. */
export const bridges = defineSubject({
  state: (server) => new BridgeState(server),
  routes: (state) => [
    get('/bridges', () => ({ bridges: state.bridges }), { behind: 'lists' }),
    get('/bridges/:bridge/avatar/:name', ({ path }) => samplePicture(path, 96, 96)),
    post('/bridges/:bridge/login', ({ params, body }) => ({
      login: state.start(state.bridge(params.bridge), body.flow).answer,
    })),
    get('/bridges/:bridge/login/:id', ({ params }) => ({ login: state.login(params.id).answer })),
    post('/bridges/:bridge/login/:id/step', ({ params, body }) => {
      const login = state.login(params.id);
      // Throws on an outdated step or a wrong code, so the answer below always describes the state
      // after a step forward.
      login.submit(body);
      return { login: login.answer };
    }),
    post('/bridges/:bridge/login/:id/cancel', ({ params }) => state.login(params.id).cancel()),
    post('/bridges/:bridge/logout/:id', ({ params }) => {
      const bridge = state.bridge(params.bridge);
      // An unknown id removes nothing and still gets the bridge as its answer.
      bridge.logins = bridge.logins.filter(({ id }) => id !== params.id);
      return { bridge };
    }),
    post('/bridges/:bridge/setup', ({ params }) => {
      const bridge = state.bridge(params.bridge);
      // The posted values are not read: any setup makes the bridge reachable. The old `setup` is
      // spread first to keep its instructions and fields.
      Object.assign(bridge, { reachable: true, setup: { ...bridge.setup, needed: false } });
      return { bridge };
    }),
  ],
  samples(state, server) {
    // Set here and not under `features`, so this subject announces bridges only on a server with
    // samples.
    server.features.bridges = true;
    state.bridges = sampleBridges();
    // After 15 seconds a sign-in by QR code completes by itself, since its only step is one that
    // waits.
    state.scanMs = 15_000;
  },
});
