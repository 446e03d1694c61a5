/*
 * Keeps the choice of backing music and the balance with speech in memory, and answers with the
 * complete settings. A change stores the ids that were sent, and each answer lays these over the
 * defaults in `settings`, so the defaults themselves are not altered. The balance has a route of
 * its own and is not part of the larger answer.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

/** Each `value` is the server's default. */
const settings = [
  {
    id: 'gain_db',
    kind: 'range',
    label: 'Backing music level',
    hint: 'How loud music is under the voice.',
    min: -30,
    max: 0,
    step: 1,
    unit: 'dB',
    value: -14,
  },
  { id: 'sing_in', kind: 'bool', label: 'Intro', hint: 'A few bars before a long reply.', value: false },
  { id: 'vocal', kind: 'bool', label: 'Outro', hint: 'After a reply, a song plays up to its chorus.', value: true },
  {
    id: 'tune',
    kind: 'bool',
    label: 'A song for the reply',
    hint: 'Now and then a short song is made about the reply. That takes about a minute.',
    value: false,
  },
];

const styles = [
  { id: 'auto', label: 'Auto' },
  { id: 'piano', label: 'Quiet piano' },
  { id: 'ambient', label: 'Ambient' },
  { id: 'lofi', label: 'Lo-fi' },
];

const sources = [
  { id: 'generated', label: 'Made on the server', styles, targets: [{ target: 'phone', label: 'This phone' }] },
  { id: 'favourites', label: 'Your favourites', styles, note: 'Songs that you liked or suggested as backing music.' },
  { id: 'library', label: 'Music library', styles, available: false, reason: 'No music folder is set up.' },
];

/**
 * A function, so that each state gets its own `changed` object and shares no choices with another.
 */
const emptyState = () => ({
  balance: 0,
  source: 'generated',
  style: 'auto',
  /** The settings that the user has changed, by id. */
  changed: {} as Json,
});

type MusicBedState = ReturnType<typeof emptyState>;

const musicBed = ({ source, style, changed }: MusicBedState) => ({
  source,
  style,
  sources,
  auto_style: 'piano',
  target: 'phone',
  now: { playing: false, credit: { title: 'Slack Water', creator: 'Ines Calder', license: 'CC BY 4.0' } },
  settings: settings.map((setting) => {
    // False and 0 are real choices and count as set. Null or an absent id falls back to the
    // default, so sending null for `gain_db` gives -14 again with `set` false.
    const value = changed[setting.id];
    return { ...setting, value: value ?? setting.value, set: value != null };
  }),
});

function change(state: MusicBedState, body: Json) {
  // Merges by id: settings that the body leaves out keep their earlier values.
  Object.assign(state.changed, body.settings);
  // A style is taken only together with a source.
  if (body.source) Object.assign(state, { source: body.source, style: body.style });
  return musicBed(state);
}

function setBalance(state: MusicBedState, { balance }: Json) {
  if (typeof balance !== 'number' || Math.abs(balance) > 100) throw new HttpError(400, 'balance must be -100 to 100');
  state.balance = balance;
  return { balance };
}

/** The music under and around replies: where it comes from, its level and switches, and the balance with speech. */
export const musicBedSettings = defineSubject({
  state: emptyState,
  routes: (state) => [
    get('/speech/balance', () => ({ balance: state.balance })),
    post('/speech/balance', ({ body }) => setBalance(state, body)),
    get('/speech/music-bed', () => musicBed(state)),
    post('/speech/music-bed', ({ body }) => change(state, body)),
  ],
});
