/*
 * Combines a thread's own speech choices with the defaults of the `speech` and `voices` subjects,
 * which it reads through `server.state`. Voice and thinking choices are kept in maps by session,
 * while the speech level is written to the thread's row. The routes that set a voice or thinking
 * store the value first and then answer through the same helper as the reads.
 */
import type { Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';
import { speech } from '../speech/speech';
import { voiceSettings, voices } from '../speech/voices';

/** How one thread is read aloud: its level, its voice and its thinking. */
export const threadSpeech = defineSubject({
  state: () => ({ voices: new Map<unknown, unknown>(), thinking: new Map<unknown, unknown>() }),
  routes(state, server) {
    const voiceOf = (session: unknown): Json => {
      const all = voiceSettings(server.state(voices));
      // `voice` in the general settings is the default, so it moves to `default_voice`; a null
      // `voice` then means that the thread has none of its own.
      return { ...all, default_voice: all.voice, voice: state.voices.get(session) ?? null };
    };
    const thinkingOf = (session: unknown): Json => {
      // Three cases: nothing stored gives neither `enabled` nor `own`, a stored false gives `own`
      // alone, and true gives both. Storing null brings back the first case.
      const chosen = state.thinking.get(session) ?? null;
      return {
        enabled: chosen === true,
        own: chosen !== null,
        supported: server.thread(session).row.harness !== 'matrix',
      };
    };
    return [
      post('/session/priority', ({ body }) => {
        const own = body.level !== 'default';
        // The default is copied into the row at this moment, so a later change of default does not
        // reach it from here.
        const level = own ? body.level : server.state(speech).defaultLevel;
        const priority = level === 'auto' || level === 'interrupt';
        Object.assign(server.thread(body.session).row, { speech: level, speech_own: own, priority });
        return { level, own, priority };
      }),
      get('/session/voice', ({ query }) => voiceOf(query.get('session'))),
      post('/session/voice', ({ body }) => {
        state.voices.set(body.session, body.voice);
        return voiceOf(body.session);
      }),
      get('/session/thinking-speech', ({ query }) => thinkingOf(query.get('session'))),
      post('/session/thinking-speech', ({ body }) => {
        state.thinking.set(body.session, body.enabled);
        return thinkingOf(body.session);
      }),
    ];
  },
});
