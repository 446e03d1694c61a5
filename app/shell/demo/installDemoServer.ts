import { setRequestHooks } from '~/core/net/requestHooks';

/** Has the demo answer the requests for its address, inside the page. Its code loads with the first of them. */
export const installDemoServer = () =>
  setRequestHooks({ demo: async (...request) => (await import('./demoServer')).fetchFromDemo(...request) });
