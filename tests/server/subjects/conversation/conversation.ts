import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { message } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';

function reply(server: StandIn, body: Json): Json {
  const thread = server.thread(body.session);
  const text = String(body.text ?? '');
  if (!text.trim()) throw new HttpError(400, 'empty reply');
  if (thread.row.frozen)
    throw new HttpError(409, 'frozen', { code: 'frozen', owner_error: 'The owner has frozen it.' });
  const hasAgent = thread.row.harness !== 'matrix';
  const opened = hasAgent && !thread.row.live;
  thread.row.live = hasAgent;
  thread.say(message('user', text, body.reply_to ? { reply_to: { id: body.reply_to, text: body.quote } } : {}));
  // In a chat with people nobody answers by themselves.
  if (hasAgent) void thread.runTurn(text, server);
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
    post('/session/retract'),

    get('/draft', ({ query }) => server.thread(query.get('session')).draft),
    post('/draft', ({ body }) => {
      const draft = { text: String(body.text), at: Number(body.at) };
      server.thread(body.session).draft = draft;
      return draft;
    }),
  ],
});
