/*
 * Opens a thread from the posted text, with its clipped first line as the title, and answers with
 * the session.
 */
import { clip } from '~/lib/text';
import { sampleThread } from '../fixtures';
import { post } from '../http/route';
import { message } from '../SampleThread';
import { defineSubject } from '../subject';

/** Starts a new thread with a first message. */
export const ask = defineSubject({
  routes: (_, server) => [
    post('/ask', ({ body }) => {
      const text = String(body.text);
      const thread = sampleThread(clip(text.split('\n')[0] ?? '', 60), [message('user', text)]);
      server.add(thread);
      // Not awaited, so the answer need not wait for the turn to end.
      void thread.runTurn(text, server);
      return { session: thread.row.session, title: thread.row.title };
    }),
  ],
});
