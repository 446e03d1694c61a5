/*
 * Holds a handful of unrelated settings, most of them a pair of routes that read and write one
 * field of the shared state. Speech recognition takes more work: its answer is derived from the
 * stored keys and the chosen service. The default agent is not kept here but in the state of
 * `newChat`.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { newChat } from '../conversation/newChat';

/**
 * The order matters: under 'auto' the first of these that has a key is used.
 */
const sttServices = [
  { name: 'lantern', label: 'Lantern Speech', model: 'lantern-large' },
  { name: 'quill', label: 'Quill', model: 'quill-2' },
];

/**
 * Called for a fresh state, so that the nested objects, which the routes alter in place, are not
 * shared between servers.
 */
const emptyState = () => ({
  thinking: false,
  readReceipts: 'open',
  feedback: { applies: true, on: false, env_off: false },
  stt: { chosen: 'auto', keys: {} as Record<string, string> },
  /** The link for an assistant's connector; the server has none while both are empty. */
  connector: { url: '', secret_url: '' },
  /** How many replies wait to be caught up on. */
  waiting: 0,
});

type State = ReturnType<typeof emptyState>;

/**
 * The answer says which services have a key but never includes the key.
 */
function sttSettings({ stt: { chosen, keys } }: State) {
  const choices = sttServices.map((service) => ({ ...service, has_key: service.name in keys }));
  // With a key for quill alone, 'auto' gives quill and 'quill-2'. A chosen service without a key
  // gives no provider at all; it does not fall back to another.
  const inUse = choices.find(({ name, has_key }) => has_key && (chosen === 'auto' || chosen === name));
  return { choices, chosen, provider: inUse?.name, model: inUse?.model };
}

function saveStt(state: State, { chosen, provider, key }: Json) {
  // Checked before anything is written, so a refused request leaves both the choice and the keys
  // as they were.
  if (chosen !== 'auto' && !sttServices.some(({ name }) => name === chosen))
    throw new HttpError(400, 'no such service');
  state.stt.chosen = String(chosen);
  // A request without a key, or with an empty one, keeps the stored key, so the choice can be
  // changed by itself.
  if (key) state.stt.keys[String(provider)] = String(key);
  return sttSettings(state);
}

function addSamples(state: State, server: StandIn): void {
  state.stt.keys.lantern = 'sample-key';
  // Turns the server's name into a host label: 'Boat House' becomes 'boat-house'.
  state.connector.url = `https://${server.name.toLowerCase().replace(/\W+/g, '-')}.mivora.example/connect`;
  state.waiting = 3;
  server.features.stt = true;
}

const adminOnly = { adminOnly: true };

/** The small server-wide choices of the settings page. */
export const preferences = defineSubject({
  state: emptyState,
  routes: (state, server) => [
    get('/speech/thinking', () => ({ enabled: state.thinking })),
    post('/speech/thinking', ({ body }) => {
      // Anything but a real true, even the string 'true', switches it off.
      state.thinking = body.enabled === true;
      return { enabled: state.thinking };
    }),
    get('/settings/read-receipts', () => ({ mode: state.readReceipts })),
    post('/settings/read-receipts', ({ body }) => {
      state.readReceipts = String(body.mode);
      return { mode: state.readReceipts };
    }),
    get('/feedback/settings', () => state.feedback),
    post('/feedback/settings', ({ body }) => Object.assign(state.feedback, { on: body.on }), adminOnly),
    get('/settings/stt', () => sttSettings(state)),
    post('/settings/stt', ({ body }) => saveStt(state, body), adminOnly),
    post(
      '/settings/agent',
      ({ body }) => Object.assign(server.state(newChat).defaultAgent, { effective: body.agent }),
      adminOnly,
    ),
    get('/shell', () => state.connector, adminOnly),
    post('/catchup', () => {
      // Read before the reset, so the caller gets the number that waited and a second call gets 0.
      const items = state.waiting;
      state.waiting = 0;
      return { items };
    }),
  ],
  samples: addSamples,
  secondSamples: addSamples,
});
