/*
 * Answers the routes for group chats and for passing a conversation to an agent or into a new
 * thread. Each request is worked out against threads that the server holds, so the subject's own
 * state is just the list of agents, empty until the samples fill it. A delegate lives on its
 * thread: one route sets it, another reads it, and it goes when the delegation is ended or the
 * user replies in person. Converting leaves the old thread as it is and adds a second one to the
 * server.
 */
import { isRecord } from '~/lib/data/records';
import { nowSeconds } from '~/lib/time';
import { sampleThread } from '../../fixtures';
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { message, type SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { hours } from '../../samples/threads/script';
import { defineSubject } from '../../subject';
import { contacts } from './contacts';

interface DelegateAgent {
  id: string;
  name: string;
  role?: string;
  send: boolean;
}

/** A room's record: its people are the user and everyone who has written in it. */
function roomRecord(server: StandIn, { row, messages }: SampleThread): Json {
  // Keyed by sender id, so someone with ten messages is listed once, under the name on the latest
  // of them. Messages whose sender is not a record add nobody.
  const senders = new Map(messages.flatMap(({ sender }) => (isRecord(sender) ? [[sender.id, sender.name]] : [])));
  const members = [...senders].map(([id, name]) => {
    // Contacts are matched by name, not by id, so a sender whose name differs from the contact's
    // gets no `contact`.
    const known = server.state(contacts).contacts.find((contact) => contact.name === name);
    return { id, name, contact: known && { id: known.id, name: known.name } };
  });
  // The user is not in `members` yet when `group` is worked out: one other writer gives false, two
  // give true.
  return { name: row.title, group: members.length > 1, members: [{ id: 'me', name: '', you: true }, ...members] };
}

/**
 * Passing null ends a delegation. The delegate is written in two places, and the push comes last
 * so that the snapshot is taken after both have changed.
 */
function setDelegate(thread: SampleThread, delegate: Json | null): void {
  thread.row.delegate = delegate;
  thread.more.delegate = delegate;
  thread.push('snapshot', thread.snapshot());
}

function startDelegation(agents: DelegateAgent[], thread: SampleThread, body: Json): Json {
  const agent = agents.find(({ id }) => id === body.agent);
  if (!agent) throw new HttpError(404, 'No such agent.');
  // An agent that may not send is still given the chat, but as a drafter: mode 'send' for `ledger`
  // becomes 'draft', and `why` tells the user.
  const refused = body.mode === 'send' && !agent.send;
  // Missing or zero hours give null in place of an end time.
  const until = body.hours ? nowSeconds() + Number(body.hours) * hours : null;
  const delegate = { agent: agent.id, name: agent.name, mode: refused ? 'draft' : body.mode, until };
  setDelegate(thread, delegate);
  return { delegate, why: refused ? 'This agent may not send by itself.' : undefined };
}

function copyThread(server: StandIn, { row, messages }: SampleThread, { agent, text }: Json): Json {
  const host = isRecord(row.frozen) ? row.frozen.host : undefined;
  const converted_from = { session: row.session, agent: row.harness, host };
  // The copy gets its own array, so a message added to that array does not show up in the old
  // thread. The message objects themselves are shared.
  const copy = sampleThread(row.title, [...messages], {
    harness: agent,
    project: row.project,
    cwd: row.cwd,
    converted_from,
  });
  server.add(copy);
  if (typeof text === 'string') {
    copy.say(message('user', text));
    // The turn is not awaited, so the answer goes out while the agent may still be working.
    void copy.runTurn(text, server);
  }
  const hasThinking = messages.some(({ parts }) => parts.some(({ type }) => type === 'reasoning'));
  return { session: copy.row.session, sent: true, loss: hasThinking ? 'the agent’s own thinking' : undefined };
}

/** Group chats, and handing a conversation on: a room to an agent, or a thread to another coding agent. */
export const rooms = defineSubject({
  features: { room_delegate: true, convert: true, convert_targets: ['claude', 'codex', 'gemini'] },
  state: () => ({ agents: [] as DelegateAgent[] }),
  routes: (state, server) => [
    get(
      '/conversation/log',
      ({ query }) => {
        const thread = server.thread(query.get('session'));
        return thread.row.harness === 'matrix' ? { room: roomRecord(server, thread) } : {};
      },
      { addsFields: true },
    ),
    post('/session/group', ({ body }) => {
      server.thread(body.session).rename(String(body.name));
      return { name: body.name };
    }),
    post('/session/leave', ({ body }) => {
      server.threads.delete(server.thread(body.session).row.session);
    }),
    get('/room/delegate', ({ query }) => ({
      agents: state.agents,
      delegate: server.thread(query.get('session')).row.delegate ?? null,
    })),
    post('/room/delegate', ({ body }) => startDelegation(state.agents, server.thread(body.session), body)),
    post('/room/delegate/end', ({ body }) => setDelegate(server.thread(body.session), null)),
    post(
      '/reply',
      ({ body }) => {
        // The user's own words take a delegated chat back.
        const thread = server.thread(body.session);
        // Checking for a delegate first avoids pushing a snapshot on ordinary replies. A reply
        // with `from_chip` leaves the delegate in place.
        if (thread.row.delegate && !body.from_chip) setDelegate(thread, null);
        return {};
      },
      { addsFields: true },
    ),
    post('/session/convert', ({ body }) => copyThread(server, server.thread(body.session), body)),
  ],
  samples(state) {
    // One agent may send and the other may not, so both outcomes of `startDelegation` can be
    // reached.
    state.agents.push(
      { id: 'juno', name: 'Juno', role: 'Your assistant: diary, errands and plans', send: true },
      { id: 'ledger', name: 'Ledger', role: 'Keeps the club’s books', send: false },
    );
  },
});
