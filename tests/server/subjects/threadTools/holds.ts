/*
 * Works out the fields for quiet, mute and reminders and writes them to a thread's row through
 * `change`, which also returns them as the answer. Quiet can have a plain end time or follow a
 * rule of shifts, and `quietFields` turns either into the same two fields. The rules come from the
 * samples.
 */
import { nowSeconds } from '~/lib/time';
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { hours } from '../../samples/threads/script';
import { defineSubject } from '../../subject';

interface ShiftRule extends Json {
  rule: 'shifts';
  source: string;
  label: string;
  /**
   * In seconds and in rising order, because the first shift that has not ended is taken as the
   * current or next one.
   */
  shifts: [start: number, end: number][];
}

function quietFields(rules: ShiftRule[], { rule, until, at = nowSeconds() }: Json): Json {
  // Without a rule, `until: false` ends the quiet; either way an earlier rule is dropped.
  if (!rule) return { quiet: until === false ? null : { until, at }, quiet_rule: null };
  const chosen = rules.find(({ source }) => source === (rule as Json).source);
  if (!chosen) throw new HttpError(400, 'no such rule');
  const now = nowSeconds();
  const next = chosen.shifts.find(([, end]) => end > now);
  const isOnShift = next !== undefined && next[0] <= now;
  // With shifts from 9 to 17, noon is on shift and gives no quiet, while 20:00 gives quiet until 9
  // the next day. After the last shift `until` is null.
  return { quiet: isOnShift ? null : { until: next?.[0] ?? null, at }, quiet_rule: chosen };
}

/** Setting a thread aside: quiet, mute and reminders. They are fields of the thread's row. */
export const holds = defineSubject({
  state: () => ({ rules: [] as ShiftRule[] }),
  routes(state, server) {
    const change = (session: unknown, fields: Json) => {
      Object.assign(server.thread(session).row, fields);
      return fields;
    };
    return [
      get('/session/quiet', () => ({ rules: state.rules })),
      post('/session/quiet', ({ body }) => change(body.session, quietFields(state.rules, body))),
      post('/session/mute', ({ body: { session, muted, until = null } }) =>
        change(session, { muted: muted ? { until } : false }),
      ),
      post('/session/remind', ({ body: { session, at, held } }) => {
        // Written back unchanged; it is read here so that the answer carries it beside the
        // reminder.
        const { quiet } = server.thread(session).row;
        return change(session, { remind: at === false ? null : { at, held }, quiet });
      }),
    ];
  },
  samples(state) {
    // Hour 33 of today rolls over to 9:00 tomorrow in local time; dividing turns milliseconds into
    // seconds.
    const nineTomorrow = new Date().setHours(24 + 9, 0, 0, 0) / 1_000;
    const starts = [0, 24, 48].map((later) => nineTomorrow + later * hours);
    const shifts = starts.map((start): [number, number] => [start, start + 8 * hours]);
    state.rules.push({ rule: 'shifts', source: 'harbour-office', label: 'Outside my harbour office shifts', shifts });
  },
});
