/*
 * Lets an admin set how many days each kind of data is kept, and reports the last clean-up runs.
 * Only departures from the defaults are stored, and the answer lays them over the table of kinds.
 * The location history has its own setting and its own pair of routes, outside that table.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

/**
 * The limits are in days and inclusive. Null stands for keeping without end, which can be chosen
 * only where `forever` is true.
 */
const kinds = [
  { key: 'clips', default: 30, min: 1, max: 365, forever: true },
  { key: 'music_log', default: 90, min: 7, max: 365, forever: false },
  { key: 'history', default: null, min: 30, max: 730, forever: true },
];

const emptyState = () => ({
  /** The keeping times that differ from the default, by key; null for ever. */
  days: new Map<string, number | null>(),
  locationDays: 90 as number | null,
});

type State = ReturnType<typeof emptyState>;

function storageSettings({ days }: State) {
  // Hour -21 counts back from today's midnight, so this is 03:10 yesterday in local time. It is
  // given in seconds, whereas `setHours` returns milliseconds.
  const last_run = { at: new Date().setHours(-21, 10) / 1_000, ok: true };
  // Asks `has` because null is a valid choice: with `??`, clips kept for ever would show the
  // default of 30 days.
  return {
    keeps: kinds.map((kind) => ({ ...kind, days: days.has(kind.key) ? days.get(kind.key) : kind.default, last_run })),
    jobs: [
      { name: 'uploads', what: 'Files sent to threads that are gone', last_run },
      { name: 'worktrees', what: 'Work folders whose branch is merged', last_run: { ...last_run, ok: false } },
      { name: 'bridge-media', what: 'Pictures of bridged chats', skip: 'no bridge keeps media here' },
    ],
  };
}

/**
 * Accepts 'default', null or a number within the limits. For music_log 7 passes, while 6 and null
 * both end in the 400.
 */
function saveKeep(state: State, { key, days }: Json) {
  const kind = kinds.find((one) => one.key === key);
  if (!kind) throw new HttpError(400, 'no such kind of data');
  // Deleting the entry, instead of storing the default's number, keeps the map to real departures.
  if (days === 'default') state.days.delete(kind.key);
  else if (days === null && kind.forever) state.days.set(kind.key, null);
  else if (typeof days === 'number' && days >= kind.min && days <= kind.max) state.days.set(kind.key, days);
  else throw new HttpError(400, `days must be ${kind.min} to ${kind.max}`);
  return storageSettings(state);
}

/** How long the server keeps what it gathers, the location history included. */
export const retention = defineSubject({
  features: { storage: true },
  state: emptyState,
  routes: (state) => [
    get('/storage', () => storageSettings(state), { behind: 'lists' }),
    post('/storage', ({ body }) => saveKeep(state, body), { adminOnly: true }),
    get('/map/history/settings', () => ({ keep_days: state.locationDays })),
    post('/map/history/settings', ({ body }) => {
      // Unlike the kinds above, this has no limits: any number is taken, and everything else means
      // for ever.
      state.locationDays = typeof body.keep_days === 'number' ? body.keep_days : null;
      return { keep_days: state.locationDays };
    }),
    post('/map/history/forget'),
  ],
});
