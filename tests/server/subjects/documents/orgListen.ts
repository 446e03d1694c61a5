/*
 * Keeps at most one reading at a time, beside the speed, volume and mute settings, and answers
 * requests with a report of them. A post to `/org/listen` puts a new `NoteReading` into the state,
 * and the control route then acts on that same object. Meanwhile a timer moves the reading on,
 * scaled by the speed.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';
import { readDocument } from './documents';
import { NoteReading } from './NoteReading';
import { readNote } from './orgFiles';

const tickMs = 250;

const emptyState = () => ({ reading: null as NoteReading | null, speed: 1, volume: 100, muted: false });
type State = ReturnType<typeof emptyState>;

/**
 * The reading's report is spread last, so its fields win over those of the same name. With no
 * reading, spreading undefined adds nothing and the state stays `idle`.
 */
const report = ({ reading, ...sound }: State) => ({ state: 'idle', ...sound, ...reading?.report() });

/**
 * Rounding keeps repeated steps tidy: 1.1 + 0.1 gives 1.2000000000000002, which is stored as 1.2.
 */
const within = (value: number, min: number, max: number) => Math.min(max, Math.max(min, Number(value.toFixed(2))));

function control(state: State, { action, to, by }: Json): void {
  const { reading, speed, volume, muted } = state;
  const pause = () => reading && Object.assign(reading, { paused: true });
  // Returns a function, so that building the table below changes nothing until the chosen command
  // is called.
  const set = (change: Partial<State>) => () => Object.assign(state, change);
  const commands: Record<string, () => unknown> = {
    pause,
    resume: () => reading?.resume(),
    toggle: () => (reading?.paused ? reading.resume() : pause()),
    // `to` and `by` arrive in seconds, while the reading counts in milliseconds: a `by` of -10
    // skips by -10,000.
    seek: () => reading?.seek(Number(to) * 1_000),
    skip: () => reading?.skip(Number(by) * 1_000),
    prev: () => reading?.step(-1),
    next: () => reading?.step(1),
    stop: set({ reading: null }),
    'speed+': set({ speed: within(speed + 0.1, 0.5, 3) }),
    'speed-': set({ speed: within(speed - 0.1, 0.5, 3) }),
    speed0: set({ speed: 1 }),
    'vol+': set({ volume: within(volume + 10, 0, 150) }),
    'vol-': set({ volume: within(volume - 10, 0, 150) }),
    mute: set({ muted: !muted }),
  };
  const command = commands[String(action)];
  if (!command) throw new HttpError(400, 'unknown action');
  command();
}

/** Reading a document or note aloud. A test moves it on with `server.state(orgListen).reading`. */
export const orgListen = defineSubject({
  state: emptyState,
  routes: (state, server) => [
    get('/org/listen', () => report(state)),
    post('/org/listen', ({ body: { doc, path, at = 0, line = 0 } }) => {
      // `doc` wins over `path`. The new reading replaces the old one, but speed, volume and mute
      // carry over.
      state.reading = doc
        ? new NoteReading({ doc }, readDocument(server, String(doc)))
        : new NoteReading({ path, at }, readNote(server, String(path), Number(at)));
      state.reading.goToLine(Number(line));
      return report(state);
    }),
    post('/org/listen/ctl', ({ body }) => {
      control(state, body);
      return report(state);
    }),
  ],
  onStart(state, server) {
    server.timers.every(tickMs, () => {
      // At speed 1.5 a tick moves the reading by 375 ms. Without a reading the test passes too,
      // and the second `?.` makes the call do nothing.
      if (!state.reading?.paused) state.reading?.skip(tickMs * state.speed);
    });
  },
});
