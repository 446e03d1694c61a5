/*
 * Joins two sources for one session: stored relations from the state, and links found by searching
 * the org sections on each request. A session with nothing stored still gets its links and an
 * empty `private` list.
 */
import { nowSeconds } from '~/lib/time';
import type { Json } from '../../http/answers';
import { get } from '../../http/route';
import { days } from '../../samples/threads/script';
import { defineSubject } from '../../subject';
import { allSections, listedSection } from '../documents/orgFiles';

/** What connects a thread to others and to the user's to-dos. */
export const related = defineSubject({
  state: () => ({ bySession: {} as Record<string, Json> }),
  routes: (state, server) => [
    get('/session/related', ({ query }) => {
      const session = query.get('session') ?? '';
      // `private` is a reserved word in modules, so it needs another name here. Taking it out also
      // keeps it from slipping into the answer through `known`.
      const { private: nearby = [], ...known } = state.bySession[session] ?? {};
      const links = allSections(server)
        .filter((section) => section.session === session)
        .map(listedSection);
      // The mere presence of `private` in the query is enough, whatever its value.
      return { ...known, links, private: query.has('private') ? nearby : [] };
    }),
  ],
  samples(state) {
    const why = [{ path: 'notes/tide-tables.org', note: 'Tide tables are stored in UTC' }];
    state.bySession['tide-api'] = {
      related: [{ session: 'tide-tests', title: 'Fix the tide table tests', why }],
      private: [{ session: 'birthday', project: 'harbour', at: nowSeconds() - 3 * days, sealed: true }],
      zettels: [{ path: 'notes/caching-tides.org', title: 'Why tides can be cached for a day', draft: true }],
    };
  },
});
