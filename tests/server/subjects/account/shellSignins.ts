/*
 * Keeps a list of sign-ins that wait for an answer, shows it through two routes and drops an entry
 * once it is answered. Entries marked `onlyOnHome` appear in `/dashboard` but not in
 * `/shell/signins`.
 */
import type { ShellSignin } from '~/core/api/devices/shellSignins';
import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

type Request = ShellSignin & { host?: string; onlyOnHome?: boolean };

/** Assistants that ask to use the server's shell. */
export const shellSignins = defineSubject({
  state: () => ({ pending: [] as Request[] }),
  routes: (state) => [
    get('/shell/signins', () => ({ signins: state.pending.filter(({ onlyOnHome }) => !onlyOnHome) })),
    get('/dashboard', () => ({ signins: state.pending }), { addsFields: true }),
    post('/shell/signin', ({ body }) => {
      if (!state.pending.some(({ id }) => id === body.id)) throw new HttpError(404, 'no such sign-in');
      // Whatever else the body says, the entry goes, so a second answer to it gets 404.
      state.pending = state.pending.filter(({ id }) => id !== body.id);
    }),
  ],
  // Otherwise it would put a banner on every other screen.
  samples: (state) =>
    state.pending.push({
      id: 's1',
      client: 'Desk assistant',
      host: 'assistant.example',
      code: 'KQ7-42X',
      onlyOnHome: true,
    }),
});
