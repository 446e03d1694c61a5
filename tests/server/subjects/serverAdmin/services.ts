/*
 * Tells which server provides each service and lets an admin choose another. Both routes answer
 * with the same registry, put together at each request from this server's own details, the other
 * servers and the choices made so far.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

/**
 * The keys are the service ids that a choice may name; the values are the route prefixes that go
 * with each.
 */
const routesByService = {
  music: ['/music'],
  maps: ['/map'],
  watch: ['/watch'],
  books: ['/books'],
  organiser: ['/org'],
  people: ['/contacts'],
};

/** What a member's or a guest's device may choose a server for. */
const membership = ['music', 'maps', 'watch'];

/** Which server provides which service. */
export const services = defineSubject({
  state: () => ({ otherServers: [] as Json[], chosen: {} as Json }),
  routes(state, server) {
    // A service without a choice has an undefined `server`. An admin may choose for all services,
    // any other role just for those in `membership`.
    const registry = () => {
      const self = { base: server.base, name: server.name };
      return {
        this: self,
        choices: [{ ...self, this: true }, ...state.otherServers],
        services: Object.entries(routesByService).map(([id, routes]) => ({
          id,
          routes,
          server: state.chosen[id] ?? undefined,
          allowed: server.role === 'admin' || membership.includes(id),
        })),
      };
    };
    return [
      get('/settings/services', registry, { behind: 'lists' }),
      post(
        '/settings/services',
        ({ body }) => {
          if (!(String(body.service) in routesByService)) throw new HttpError(400, 'no such service');
          // Storing null undoes a choice, since the registry turns it into undefined.
          state.chosen[String(body.service)] = body.server;
          return registry();
        },
        { adminOnly: true },
      ),
    ];
  },
  samples(state, server) {
    server.features.services = true;
    state.otherServers = [{ base: 'http://localhost:8783', name: 'Boathouse' }];
  },
});
