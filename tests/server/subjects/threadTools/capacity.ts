/*
 * Reports usage, run slots and a pending restart, and lets a held thread run at once. The slot
 * report is worked out from the server's threads on each request, while usage and restart are
 * stored in the state by the samples. `queuedThread` supplies a thread with held messages, which
 * `runNow` can release.
 */
import { nowSeconds } from '~/lib/time';
import type { Json } from '../../http/answers';
import { get, post } from '../../http/route';
import type { SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { days, hours, minutes, scriptedThread } from '../../samples/threads/script';
import { defineSubject } from '../../subject';

const named = ({ row: { session, title } }: SampleThread) => ({ session, title });

function slotsReport(server: StandIn): Json {
  // A thread counts as busy when it works or waits for approval; those that wait for a slot are
  // listed apart, under `held`.
  const busy = server.listedThreads.filter(({ state }) => state === 'working' || state === 'approval');
  const holders = busy.map((thread) => ({
    ...named(thread),
    reason: thread.approval ? 'card' : 'working',
    detail: thread.approval?.kind,
    speech: thread.row.speech,
    next: thread === busy.find(({ approval }) => approval),
  }));
  // Depends on `slot_held` alone, which `runNow` sets to null to take a thread off this list.
  const held = server.listedThreads.filter(({ row }) => row.slot_held).map(named);
  // The limit is 3 but grows with the holders, so five busy threads give 5 of 5 and `live` never
  // exceeds `max`.
  return { live: holders.length, max: Math.max(3, holders.length), holders, held, bumped: [] };
}

function runNow(server: StandIn, thread: SampleThread): Json {
  // Takes the latest held message; a thread without one is still marked live, but no turn starts.
  const waiting = thread.messages.findLast(({ held }) => held);
  Object.assign(thread.row, { slot_held: null, live: true });
  if (waiting) {
    thread.say({ ...waiting, held: null });
    // Not awaited, so the request is answered while the turn is still running.
    void thread.runTurn(String(waiting.parts[0]?.text), server);
  }
  return { held: 0 };
}

function queuedThread(): SampleThread {
  const thread = scriptedThread({
    session: 'berth-map',
    title: 'Berth map for visitors',
    project: 'harbour',
    age: 6 * minutes,
    row: { live: false, slot_held: { slot: 'normal', since: nowSeconds() - 6 * minutes } },
    exchanges: [['Draw the free berths on the visitors’ map in green.']],
  });
  // `runNow` looks for this mark to find the message it should run.
  for (const message of thread.messages) message.held = 'busy';
  return thread;
}

/** What keeps a server from working: the plan's usage, its run slots, and a restart that is due. */
export const capacity = defineSubject({
  state: () => ({ usage: { windows: [] } as Json, restart: null as Json | null }),
  routes: (state, server) => [
    get('/usage', () => state.usage),
    get('/sessions/slots', () => slotsReport(server)),
    post('/session/run-now', ({ body }) => runNow(server, server.thread(body.session))),
    get('/sessions/state', () => ({ restart: state.restart }), { addsFields: true }),
  ],
  samples(state, server) {
    // Read once, so both weekly windows reset at exactly the same second.
    const now = nowSeconds();
    state.usage = {
      windows: [
        { kind: 'session', percent: 42, severity: 'normal', resets_at: now + 2 * hours },
        { kind: 'weekly_all', percent: 86, severity: 'warning', resets_at: now + 2 * days },
        { kind: 'weekly_scoped', label: 'Opus', percent: 61, severity: 'normal', resets_at: now + 2 * days },
      ],
      extra: { left: 12.5, currency: 'EUR' },
    };
    server.add(queuedThread());
  },
  secondSamples(state, server) {
    // At most two live threads are named, and with none the restart still waits for the speech
    // entry.
    const busy = server.listedThreads.filter(({ row }) => row.live).slice(0, 2);
    const waiting_on = busy.map(({ row }) => ({ session: row.session, label: row.title, kind: 'turn' }));
    state.restart = {
      state: 'waiting',
      deadline: nowSeconds() + 2 * hours,
      waiting_on: [...waiting_on, { kind: 'speech' }],
    };
  },
});
