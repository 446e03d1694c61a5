/*
 * Changes where threads belong by writing to their rows. Moves go through `update`, which also
 * writes the open thread's fields and pushes a snapshot, while the other actions set their fields
 * directly. Sealing relies on a map of titles in the state, since a sealed row has its title
 * blanked and needs it back later.
 */
import { nowSeconds } from '~/lib/time';
import { sampleThread } from '../../fixtures';
import { HttpError, type Json } from '../../http/answers';
import { post } from '../../http/route';
import type { SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { hours, scriptedThread } from '../../samples/threads/script';
import { defineSubject } from '../../subject';

/** Changes fields that both the lists and the open thread show. */
function update(thread: SampleThread, fields: Json): void {
  Object.assign(thread.row, fields);
  Object.assign(thread.more, fields);
  // Comes after both assignments, so that the snapshot is taken from the changed thread.
  thread.push('snapshot', thread.snapshot());
}

function move(thread: SampleThread, project: string): Json {
  const place = { project, cwd: `/home/ada/${project}` };
  // A thread in the middle of a turn or with an open approval keeps its place; the wish is
  // recorded as `move_pending` and `project` stays unchanged.
  if (thread.state === 'working' || thread.approval) {
    // An open approval wins over a running turn, so a thread with both waits for `question`.
    const move_pending = { ...place, since: nowSeconds(), why_waiting: thread.approval ? 'question' : 'turn' };
    update(thread, { move_pending });
    return { pending: true, move_pending };
  }
  update(thread, { ...place, move_pending: null });
  return { ...place, restarted: thread.row.live };
}

function handOff(server: StandIn, chat: SampleThread, agent: unknown): Json {
  // The messages go into a new array, so one added to either thread's list does not appear in the
  // other's.
  const next = sampleThread(chat.row.title, [...chat.messages], { harness: agent, project: chat.row.project });
  const handed_to = next.row.session;
  server.add(next);
  // Both the row and the open chat's `quick` field point to the new thread.
  chat.row.handed_to = handed_to;
  chat.more.quick = { handed_to };
  return { handed_to };
}

/**
 * An empty or null `state` becomes the issue itself, which clears it.
 */
function setIssue({ row }: SampleThread, { state, forge }: Json): Json {
  const repo = `ada/${row.project}`;
  const filed = forge ? { forge: { repo, number: 57, url: `https://forge.example/${repo}/issues/57`, state } } : {};
  const done = state === 'done' ? nowSeconds() : null;
  // The order of the spreads matters: an earlier issue's `opened` overrides the new time, while
  // `state` and `done` override the old ones. An issue opened at 100 and done at 500 keeps 100 and
  // gets `done: 500`; reopening sets `done` back to null.
  row.issue = state && { opened: nowSeconds(), can_forge: true, ...(row.issue as Json), ...filed, state, done };
  return { issue: row.issue };
}

/** Where a thread belongs: its project, its issue, the agent it is handed to, and its seal. */
export const filing = defineSubject({
  state: () => ({ sealedTitles: new Map<string, string>() }),
  routes: (state, server) => [
    post('/session/move', ({ body }) => move(server.thread(body.session), String(body.project))),
    post('/session/move/cancel', ({ body }) =>
      update(server.thread(body.session), { move_pending: null, move_failed: null }),
    ),
    post('/session/handoff', ({ body }) => handOff(server, server.thread(body.session), body.agent)),
    post('/session/issue', ({ body }) => setIssue(server.thread(body.session), body)),
    post('/session/seal', ({ body }) => {
      const thread = server.threads.get(String(body.session));
      if (!thread) throw new HttpError(404, 'no such thread');
      const { row } = thread;
      const sealed = body.sealed === true;
      // A row that is already sealed has an empty title, so the stored one is used; sealing twice
      // does not lose it.
      const title = row.title || (state.sealedTitles.get(row.session) ?? '');
      // Must be stored before the row's title is blanked on the next line.
      state.sealedTitles.set(row.session, title);
      Object.assign(row, { sealed, live: false, title: sealed ? '' : title });
      thread.sealed = sealed;
      // Unsealing ends the thread too: it gives the title back but does not make the thread live.
      thread.state = 'ended';
      if (sealed) thread.endStreams();
      return { sealed };
    }),
  ],
  samples(state, server) {
    const quickChat = scriptedThread({
      session: 'mooring-knot',
      title: 'Which knot for a mooring ring?',
      project: '',
      age: 5 * hours,
      row: { harness: 'quick', live: false },
      exchanges: [
        ['Which knot for a mooring ring?', 'A round turn and two half hitches: you can untie it under load.'],
      ],
    });
    const sealed = scriptedThread({
      session: 'birthday',
      title: '',
      project: 'harbour',
      age: 70 * hours,
      row: { sealed: true, live: false },
      exchanges: [
        ['Help me plan a surprise for Ingrid.', 'A sunrise trip to the lighthouse, at slack water on Sunday.'],
      ],
    });
    sealed.sealed = true;
    // The key must be the thread's session, so that unsealing this sample finds a title its row
    // never held.
    state.sealedTitles.set('birthday', 'A surprise for Ingrid');
    server.add(quickChat, sealed);
  },
});
