import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

/** Who is signed in, and what the server offers them. */
export const account = defineSubject({
  state: () => ({ username: '', account: '', picture: '' }),
  routes: (state, server) => [
    get('/features', () => server.features),
    get('/me', () => ({ ...state, role: server.role, server_name: server.name })),
    get('/me/servers', () => ({ servers: [] })),
    post('/me/signout', () => {
      server.signedOut = true;
    }),
  ],
});
