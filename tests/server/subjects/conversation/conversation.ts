import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { message, type SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { change } from './messageActions';

interface Accepted {
  server: StandIn;
  /** Its agent has to be started for it. */
  opened: boolean;
  /** Further fields of the message. */
  more?: Json;
}

/** What a terminal makes of a text: no blanks at its ends, and all but the lines that name files in one. */
const asTyped = (text: string) => text.trim().replace(/\s*\n\s*(?!Shared file:)/g, ' ');

/** Shows an accepted message in its thread, and lets its agent answer it, when their time has come. */
export async function takeUp(thread: SampleThread, text: string, { server, opened, more }: Accepted): Promise<void> {
  const waiting = { text };
  thread.accepted.push(waiting);
  if (opened) await server.pause('start');
  const isSlow = server.delay('echo') > 0;
  if (isSlow) await server.pause('echo');
  if (!thread.accepted.includes(waiting)) return;
  thread.accepted = thread.accepted.filter((one) => one !== waiting);
  thread.say(message('user', isSlow ? asTyped(text) : text, more));
  // In a chat with people nobody answers by themselves.
  if (thread.row.harness === 'matrix') return;
  await server.pause('takeUp');
  if (thread.row.live) void thread.runTurn(text, server);
}

function reply(server: StandIn, body: Json): Json {
  const thread = server.thread(body.session);
  const text = String(body.text ?? '');
  if (!text.trim()) throw new HttpError(400, 'empty reply');
  if (thread.row.frozen)
    throw new HttpError(409, 'frozen', { code: 'frozen', owner_error: 'The owner has frozen it.' });
  const hasAgent = thread.row.harness !== 'matrix';
  const opened = hasAgent && !thread.row.live;
  Object.assign(thread.row, { live: hasAgent, archived: false });
  void takeUp(thread, text, {
    server,
    opened,
    more: body.reply_to ? { reply_to: { id: body.reply_to, text: body.quote } } : {},
  });
  return { session: thread.row.session, pane: null, submitted: true, opened };
}

function answerQuestion(server: StandIn, body: Json): Json {
  const thread = server.thread(body.session);
  if (thread.approval?.key !== body.key) throw new HttpError(409, 'answered elsewhere', { approval: thread.approval });
  thread.ask(...thread.queuedApprovals);
  if (!thread.approval && thread.afterAnswer) void thread.playTurn(thread.afterAnswer(body), server);
  return { approval: thread.approval };
}

/** An open thread: its log and stream, sending, answering, stopping, and its draft. The state is `server.threads`. */
export const conversation = defineSubject({
  routes: (_, server) => [
    get('/conversation/log', ({ query }) =>
      server.thread(query.get('session')).log({
        before: query.get('before') ?? undefined,
        around: query.get('around') ?? undefined,
        limit: Number(query.get('limit') ?? 60),
      }),
    ),
    get('/threads/:session/events', ({ params }) => {
      const thread = server.thread(params.session);
      return thread.subscribe(['snapshot', thread.snapshot()]);
    }),
    post('/threads/:session/release', () => ({ released: true })),
    post('/threads/:session/close', ({ params }) => {
      const thread = server.thread(params.session);
      thread.push('closed', {});
      thread.endStreams();
    }),
    post('/threads/hold'),

    post('/reply', ({ body }) => reply(server, body)),
    post('/session/answer', ({ body }) => answerQuestion(server, body)),
    post('/session/stop', ({ body }) => server.thread(body.session).stopTurn()),
    post('/session/retract', ({ body }) => {
      const thread = server.thread(body.session);
      thread.accepted = thread.accepted.filter(({ text }) => text !== body.text);
      if (body.id) change(server, body, () => ({ retracted: true }));
    }),

    get('/draft', ({ query }) => {
      const { draft } = server.thread(query.get('session'));
      if (server.shape && !draft.text) throw new HttpError(404, 'no draft');
      return draft;
    }),
    post('/draft', ({ body }) => {
      const draft = { text: String(body.text), at: Number(body.at) };
      server.thread(body.session).draft = draft;
      return draft;
    }),
  ],
});
