import { get, post } from '../http/route';
import { defineSubject } from '../subject';

/** The thread in which the server reports its news. */
export const news = defineSubject({
  routes: (_, server) => [
    get('/news', () => ({ enabled: true })),
    post('/news', () => ({ session: server.listedThreads[0]?.row.session, title: 'News' })),
  ],
});
