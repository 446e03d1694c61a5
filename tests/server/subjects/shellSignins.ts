import type { ShellSignin } from '~/core/api/devices/shellSignins';
import { HttpError } from '../http/answers';
import { get, post } from '../http/route';
import { defineSubject } from '../subject';

/** Assistants that ask to use the server's shell. No samples: a pending one puts a banner on every screen. */
export const shellSignins = defineSubject({
  state: () => ({ pending: [] as ShellSignin[] }),
  routes: (state) => [
    get('/shell/signins', () => ({ signins: state.pending })),
    post('/shell/signin', ({ body }) => {
      if (!state.pending.some(({ id }) => id === body.id)) throw new HttpError(404, 'no such sign-in');
      state.pending = state.pending.filter(({ id }) => id !== body.id);
    }),
  ],
});
