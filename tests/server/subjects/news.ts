import { randomUUID } from 'node:crypto';
import type { NewsEntry } from '~/core/api/server/news';
import { sampleThread } from '../fixtures';
import { HttpError } from '../http/answers';
import { get, post } from '../http/route';
import { message, type SampleThread } from '../SampleThread';
import { defineSubject } from '../subject';

function newsThread(entries: NewsEntry[], intro: boolean) {
  const lead = intro ? 'Welcome to Mivora! Here is what you can do:' : 'Mivora was updated. Here is what changed:';
  // The newest come first. Who has just arrived begins with what the app is for, which was there before them.
  const told = intro ? [...entries].reverse() : entries;
  const points = told.flatMap(({ items }) => items).map((item, at) => `${at + 1}. ${item}`);
  const report = message('assistant', [lead, '', ...points].join('\n'));
  const recap = { text: intro ? 'What you can do with Mivora.' : 'What has changed in Mivora.', at: report.at };
  const row = { session: randomUUID(), project: '', cwd: '/home/ada', recap };
  return sampleThread(intro ? 'Welcome to Mivora' : 'New in Mivora', [report], row);
}

/** The conversation that the server makes of the app's release notes. */
export const news = defineSubject({
  state: () => ({ enabled: true, relay: false, session: '', welcome: undefined as SampleThread | undefined }),
  routes: (state, server) => [
    get('/news', () => ({ enabled: state.enabled, relay: state.relay, session: state.session })),
    post('/news', ({ body }) => {
      if (!state.enabled) throw new HttpError(409, 'news conversations are turned off');
      const intro = body.intro === true;
      // Each new browser asks for the welcome, which is for the user.
      const known = intro && state.welcome;
      const thread = known || newsThread(body.entries as NewsEntry[], intro);
      if (!known) server.add(thread);
      if (intro) state.welcome = thread;
      state.session = thread.row.session;
      return { session: state.session, title: thread.row.title };
    }),
  ],
  samples(state) {
    state.relay = true;
  },
  secondSamples(state) {
    state.enabled = false;
  },
});
