/*
 * Checks which source threadStatus follows: an end made on this device first, then the thread's
 * stream, then the lists. Each row names only what is known; the rest is filled in as unknown.
 */
import { expect, test } from 'vitest';
import type { SessionRow } from '~/core/model/sessionRow';
import { threadStatus } from './threadFacts';

const row = (live: boolean) => ({ session: 's', title: '', live }) as SessionRow;
const thread = { state: null, background: null, sessionLive: null, live: null, awaiting: false };
const agents = { agents: 2, commands: 0, items: [] };

interface Known {
  live?: object;
  row?: SessionRow;
  listed?: string;
  ended?: boolean;
}

// Where a message starts it again, sessionLive false and no usable state first make the thread
// closed; awaiting then turns that into a null state that is not closed.
test.each<[string, Known, string | object]>([
  ['nothing is known', {}, { state: null, closed: false }],
  ['the stream wins over the lists', { live: { state: 'approval', sessionLive: true }, listed: 'working' }, 'approval'],
  ['its agents still work', { live: { state: 'waiting', background: agents, sessionLive: true } }, 'working'],
  ['the lists are used while the stream has no state', { listed: 'waiting' }, 'waiting'],
  ['it is live without a state', { live: { sessionLive: true } }, 'live'],
  ['it has ended', { live: { state: 'ended', sessionLive: false } }, { state: 'ended', closed: true }],
  [
    'a message starts it again',
    { live: { state: 'ended', sessionLive: false, awaiting: true } },
    { state: null, closed: false },
  ],
  ['the list says that it is not live', { row: row(false) }, { state: 'ended', closed: true }],
  [
    'this device has just ended it',
    { live: { state: 'working', sessionLive: true }, ended: true },
    { state: 'ended', closed: true },
  ],
])('%s', (_, known, expected) => {
  // The live fields are merged on their own, since spreading known alone would put its partial
  // object in place of all the defaults.
  const status = threadStatus({ ended: false, ...known, live: { ...thread, ...known.live } });
  // A bare string stands for that state with closed false.
  expect(status).toEqual(typeof expected === 'string' ? { state: expected, closed: false } : expected);
});
