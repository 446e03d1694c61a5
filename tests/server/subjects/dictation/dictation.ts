import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { message } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';

const sampleSentences = [
  'Please run the tests again and tell me what fails.',
  'Good, then open a pull request for it.',
  'What is left to do before we can release?',
];

interface MicAsk {
  id: string;
  session: string;
  taken: boolean;
  chat: string;
}

/** Plays a phone that takes a request and, a little later, sends what its user has said. */
async function speakOnPhone(ask: MicAsk, isOpen: () => boolean, server: StandIn): Promise<void> {
  await server.timers.sleep(3_000);
  ask.taken = true;
  await server.timers.sleep(4_000);
  const thread = ask.session ? server.thread(ask.session) : server.listedThreads[0];
  if (!isOpen() || !thread) return;
  const words = 'Give me a short summary, please.';
  if (!ask.session) ask.chat = thread.row.session;
  thread.say(message('user', words));
  await thread.runTurn(words, server);
}

/** Speech-to-text by script, the listen log, and requests for the phone's microphone. */
export const dictation = defineSubject({
  state: () => ({
    /** What the next recordings say, one each. A number refuses the recording with that status. */
    script: [] as (string | number)[],
    /** Said in turn once the script has run out; without any, a recording holds no words. */
    afterScript: [] as string[],
    transcribed: 0,
    listenLog: [] as Json[],
    micAsks: new Map<string, MicAsk>(),
    asked: 0,
    /** A phone takes each request by itself. */
    phoneAnswers: false,
  }),
  routes: (state, server) => {
    const micAsk = (id: unknown) => {
      const ask = state.micAsks.get(String(id));
      if (!ask) throw new HttpError(404, 'no such request');
      return ask;
    };
    return [
      get('/transcribe', () => ({ dictate: true, provider: 'scripted' })),
      post('/transcribe', () => {
        const next = state.script.shift() ?? state.afterScript[state.transcribed++ % state.afterScript.length] ?? '';
        if (typeof next === 'number') throw new HttpError(next, 'could not write that down');
        return { text: next };
      }),
      post('/device/listen-log', ({ body }) => {
        if (Array.isArray(body.lines)) state.listenLog.push(...body.lines);
      }),

      post('/mic/ask', ({ body }) => {
        const ask = { id: `ask-${++state.asked}`, session: String(body.session ?? ''), taken: false, chat: '' };
        state.micAsks.set(ask.id, ask);
        if (state.phoneAnswers) void speakOnPhone(ask, () => state.micAsks.has(ask.id), server);
        return { ask };
      }),
      get('/mic/ask', ({ query }) => ({ ask: micAsk(query.get('id')) })),
      post('/mic/answer', ({ body }) => {
        const ask = micAsk(body.id);
        ask.taken = true;
        if (!ask.session && typeof body.session === 'string') ask.chat = body.session;
      }),
      post('/mic/cancel', ({ body }) => void state.micAsks.delete(String(body.id))),
    ];
  },
  samples(state) {
    state.afterScript = sampleSentences;
    state.phoneAnswers = true;
  },
});
