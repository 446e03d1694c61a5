/*
 * Looks up one message by session and id and then changes, copies or removes it. Reactions and
 * edits go through `change`, which updates the stored message in place and pushes the whole of it
 * to the thread's streams. Forwarding and branching instead say a new message in other threads,
 * and a branch also starts a turn there. The quiet mode of the phone is the one piece of state
 * held here; messages belong to the server's threads.
 */
import { nowSeconds } from '~/lib/time';
import { sampleThread } from '../../fixtures';
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { message, type SampleMessage } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { groupChat } from '../../samples/threads/groupChat';
import { defineSubject } from '../../subject';

/**
 * A missing `mine` counts as false, and the user's own entry in `by` is "You".
 */
interface Reaction {
  key: string;
  count: number;
  mine?: boolean;
  by: string[];
}

function find(server: StandIn, { session, id }: Json) {
  const thread = server.thread(session);
  const found = thread.messages.find((one) => one.id === id);
  if (!found) throw new HttpError(404, 'no such message');
  return { thread, found };
}

/** Changes a message without counting that as activity in its thread. */
export function change(server: StandIn, body: Json, fields: (found: SampleMessage) => Json): void {
  const { thread, found } = find(server, body);
  // `fields` sees the message before the change. The merge is shallow, so a returned `parts` or
  // `reactions` replaces the whole list.
  Object.assign(found, fields(found));
  thread.push('message', { op: 'replace', message: found });
}

/**
 * The user has at most one reaction per message, so a new key moves it and an empty key takes it
 * away. Picking a heart when a thumb has count 2 with `mine` set leaves the thumb at 1 and the
 * heart at 1.
 */
function withMyReaction(reactions: Reaction[], key: string): Reaction[] {
  // A new key starts at 0, because the step below adds the user's own count.
  const all = key && !reactions.some((one) => one.key === key) ? [...reactions, { key, count: 0, by: [] }] : reactions;
  return all
    .map((one) => {
      const mine = one.key === key;
      const by = [...one.by.filter((name) => name !== 'You'), ...(mine ? ['You'] : [])];
      // Takes off the user's earlier reaction before adding the new one, so sending the same key
      // twice does not count twice.
      return { key: one.key, count: one.count - Number(one.mine ?? false) + Number(mine), mine, by };
    })
    .filter(({ count }) => count > 0);
}

function forward(server: StandIn, body: Json): Json {
  const targets = Array.isArray(body.to) ? body.to.map((session) => server.thread(session)) : [];
  // Frozen threads are skipped and reported under `failed`; the others still get the message.
  const open = targets.filter(({ row }) => !row.frozen);
  for (const thread of open) thread.say(message('user', String(body.text)));
  return {
    sent: open.map(({ row }) => row.session),
    failed: targets.filter(({ row }) => row.frozen).map(({ row }) => ({ session: row.session, error: 'frozen' })),
  };
}

function branch(server: StandIn, body: Json): Json {
  const { thread, found } = find(server, body);
  const index = thread.messages.indexOf(found);
  // For the third message, at index 2, "history" keeps three messages, "before" keeps two, and any
  // other mode starts empty.
  const kept = { history: index + 1, before: index }[String(body.mode)] ?? 0;
  const { project, cwd, harness, title } = thread.row;
  const row = { project, cwd, harness: body.agent ?? harness, at: nowSeconds() };
  // The deep copy matters because `change` edits messages in place: without it, a reaction in the
  // branch would show up in the source thread too.
  const branched = sampleThread(`${title} (branch)`, structuredClone(thread.messages.slice(0, kept)), row);
  server.add(branched);
  branched.say(message('user', String(body.text), body.quote ? { reply_to: { id: found.id, text: body.quote } } : {}));
  // Not awaited, so the answer names the new session while its turn is still running.
  void branched.runTurn(String(body.text), server);
  return { session: branched.row.session, loss: body.agent ? 'tool results' : undefined };
}

/** What can be done with one message: react, forward, edit, unsend and branch. Also the phone's silent mode. */
export const messageActions = defineSubject({
  state: () => ({
    /** "silent", "vibrate" or "dnd" while the phone holds replies back. */
    quiet: '',
  }),
  routes: (state, server) => {
    const silentMode = () => ({ free: !state.quiet, why: state.quiet ? ['quiet'] : [], quiet_kind: state.quiet });
    return [
      post('/session/react', ({ body }) =>
        change(server, body, ({ reactions = [] }) => ({
          reactions: withMyReaction(reactions as Reaction[], String(body.key)),
        })),
      ),
      post('/session/edit', ({ body }) => change(server, body, () => ({ parts: [{ type: 'text', text: body.text }] }))),
      post('/session/unsend', ({ body }) => {
        const { thread, found } = find(server, body);
        thread.messages = thread.messages.filter((one) => one !== found);
      }),
      post('/session/forward', ({ body }) => forward(server, body)),
      post('/session/branch', ({ body }) => branch(server, body)),

      get('/free', silentMode),
      post('/free', () => {
        state.quiet = '';
        return silentMode();
      }),
    ];
  },
  samples: (_, server) => server.add(groupChat()),
});
