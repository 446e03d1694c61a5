import { nowSeconds } from '~/lib/time';
import type { Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { days } from '../../samples/threads/script';
import { defineSubject } from '../../subject';

interface Todo {
  path: string;
  at: number;
  title: string;
  state: string;
  /** The thread that it is linked to. */
  session?: unknown;
}

const path = '/home/ada/org/harbour.org';

/** What connects a thread to others and to the user's to-dos. */
export const related = defineSubject({
  state: () => ({ todos: [] as Todo[], bySession: {} as Record<string, Json> }),
  routes: (state) => [
    get('/session/related', ({ query }) => {
      const session = query.get('session') ?? '';
      const { private: nearby = [], ...known } = state.bySession[session] ?? {};
      const links = state.todos.filter((todo) => todo.session === session);
      return { ...known, links, private: query.has('private') ? nearby : [] };
    }),
    get('/org/todos', ({ query }) => {
      const words = (query.get('q') ?? '').toLowerCase();
      return { items: state.todos.filter(({ title }) => title.toLowerCase().includes(words)) };
    }),
    post('/org/link', ({ body }) => {
      const todo = state.todos.find(({ at }) => at === body.at);
      if (todo) todo.session = body.session;
    }),
    post('/org/capture', ({ body: { text, session } }) => {
      state.todos.push({ path, at: 100 + state.todos.length, title: String(text), state: 'TODO', session });
    }),
  ],
  samples(state) {
    state.todos.push(
      { path, at: 4, title: 'Publish the tide API to the sailing club', state: 'NEXT', session: 'tide-api' },
      { path, at: 11, title: 'Ask the port for the gauge’s datum', state: 'WAITING' },
      { path, at: 19, title: 'Renew the chart licence', state: 'TODO' },
    );
    const why = [{ path: '/home/ada/org/notes/tide-tables.org', note: 'Tide tables are stored in UTC' }];
    state.bySession['tide-api'] = {
      related: [{ session: 'tide-tests', title: 'Fix the tide table tests', why }],
      private: [{ session: 'birthday', project: 'harbour', at: nowSeconds() - 3 * days, sealed: true }],
      zettels: [
        { path: '/home/ada/org/notes/caching-tides.org', title: 'Why tides can be cached for a day', draft: true },
      ],
    };
  },
});
