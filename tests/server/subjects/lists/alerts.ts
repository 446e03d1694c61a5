/*
 * Holds warnings and digests in memory, serves them to the home page and in a longer list of
 * digests, and lets the user answer a warning. Nothing here sorts the digests, so both the short
 * cut for the home page and the paging rely on the order in which they are stored. Acknowledging
 * marks a warning and leaves it in the list, while an action takes it out. The samples also create
 * replies in the speech subject, which the digests refer to by id.
 */
import { nowSeconds } from '~/lib/time';
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { days, hours, minutes } from '../../samples/threads/script';
import { defineSubject } from '../../subject';
import { speech } from '../speech/speech';

const emptyState = () => ({
  alerts: [] as Json[],
  /** Newest first. The home page gets only the latest. */
  digests: [] as Json[],
});

const latestDigests = 2;
const mostDigests = 60;

const ago = (seconds: number) => nowSeconds() - seconds;

/** The server's warnings and its spoken summaries, which the home page lists. */
export const alerts = defineSubject({
  state: emptyState,
  routes(state) {
    // Returns the stored object and not a copy, so the acknowledgement below changes the state by
    // writing to it.
    const alertWith = (id: unknown) => {
      const alert = state.alerts.find((one) => one.id === id);
      if (!alert) throw new HttpError(404, 'no such alert');
      return alert;
    };
    // dashboard.ts answers the same path, and `addsFields` marks these two as fields to go with
    // that answer.
    return [
      get('/dashboard', () => ({ alerts: state.alerts, digests: state.digests.slice(0, latestDigests) }), {
        addsFields: true,
      }),
      get('/alerts/digests', ({ query }) => {
        const before = query.get('before');
        // The cursor is the `n` of the last digest already seen. With the samples, `before=42`
        // finds index 0 and the page starts at index 1. A number that is not found gives -1 + 1 =
        // 0, so the list starts from the newest again.
        const older = before ? state.digests.findIndex(({ n }) => String(n) === before) + 1 : 0;
        return { digests: state.digests.slice(older, older + mostDigests) };
      }),
      post('/alerts/ack', ({ body }) => {
        alertWith(body.id).acked_at = nowSeconds();
      }),
      post('/alerts/action', ({ body }) => {
        const alert = alertWith(body.id);
        // The warning goes away whatever the action was, `keep` included; the action decides only
        // whether a message comes back.
        state.alerts = state.alerts.filter((other) => other !== alert);
        return body.action === 'keep' ? {} : { message: 'Removed 14 old snapshots and freed 61 GB.' };
      }),
    ];
  },
  samples(state, server) {
    state.alerts = [
      {
        id: 'disk.attic',
        level: 'warn',
        title: 'The backup disk is 91% full',
        detail: 'At this rate it is full in nine days.',
        fix: 'Remove the snapshots older than 90 days.',
        host: 'attic',
        changed_at: ago(40 * minutes),
        actions: [
          { id: 'prune', label: 'Remove old snapshots' },
          { id: 'keep', label: 'Keep them' },
        ],
      },
      {
        id: 'quota.claude',
        level: 'warn',
        title: 'The plan is nearly used up',
        changed_at: ago(3 * hours),
        acked_at: ago(hours),
      },
      {
        id: 'bridge.signal',
        level: 'needs',
        title: 'Signal is signed out',
        changed_at: ago(days),
        acked_at: ago(hours),
      },
    ];

    const { replies } = server.state(speech);
    // The reply is put among the unlisted ones, and the digest gets just its id and whether it was
    // heard.
    const recorded = (text: string, heard: boolean) => {
      const reply = replies.plain(text);
      replies.unlisted.push(reply);
      return { id: reply.id, heard };
    };
    const morning = 'Good morning. Two threads wait for an answer, and the tide tests pass again. The backup ran well.';
    // Made once and shared by the 65 older digests below, so that they don't each create a reply.
    const older = recorded('Good morning. Nothing waits for you today.', true);
    // These are 67 digests, more than the 60 of one page: the first page ends at `n` -17, and
    // asking for what comes before that gives the last 7. The ages must keep falling in this
    // order, and the first of the generated ones is 2 days and 4 hours old, just behind the week's
    // digest.
    state.digests = [
      { id: 'morning', n: 42, title: 'Morning briefing', changed_at: ago(4 * hours), speech: recorded(morning, false) },
      {
        id: 'week',
        n: 41,
        title: 'The week in your projects',
        changed_at: ago(2 * days),
        speech: recorded('This week, harbour got its tide tables and ledger rounds tax by line.', true),
      },
      ...Array.from({ length: 65 }, (_, index) => ({
        id: 'morning',
        n: 40 - index,
        title: 'Morning briefing',
        changed_at: ago((index + 2) * days + 4 * hours),
        speech: older,
      })),
    ];
  },
  secondSamples(state) {
    const title = 'The session host is not running';
    state.alerts = [{ id: 'service.sessiond', level: 'needs', title, host: 'boathouse', changed_at: ago(8 * minutes) }];
    state.digests = [{ id: 'lab', title: 'Home lab report', changed_at: ago(2 * minutes) }];
  },
});
