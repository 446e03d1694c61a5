/*
 * Keeps the list of people with access and lets an admin add, change or remove one. Both routes
 * answer with the full list, so a client can replace its own after each change.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

const adminOnly = true;

/** Who may sign in to the server. */
export const peopleAccess = defineSubject({
  state: () => ({ people: [] as Json[] }),
  routes: (state) => [
    get('/settings/people', () => ({ people: state.people }), { adminOnly, behind: 'lists' }),
    post(
      '/settings/people',
      ({ body }) => {
        const email = String(body.email);
        if (!email.includes('@')) throw new HttpError(400, 'bad address', { code: 'email' });
        // Addresses are compared without regard to case. Taking the old entry out first means that
        // adding a known address replaces it, and the changed person moves to the end. Removing an
        // unknown address changes nothing.
        const others = state.people.filter((person) => String(person.email).toLowerCase() !== email.toLowerCase());
        state.people = body.remove ? others : [...others, { email, role: body.role, source: 'app' }];
        return { people: state.people };
      },
      { adminOnly },
    ),
  ],
  samples(state) {
    // The two guests differ in `services`: one has a list with entries, the other an empty list.
    state.people = [
      { email: 'ada@example.org', role: 'admin', source: 'app' },
      { email: 'mats.berg@example.org', role: 'member', source: 'web' },
      { email: 'ann@example.org', role: 'guest', source: 'app', services: ['music', 'watch'] },
      { email: 'rowing.club@example.org', role: 'guest', source: 'app', services: [] },
    ];
  },
});
