import { post } from '../../http/route';
import { defineSubject } from '../../subject';

/** The stories row, which shows only on a phone. A test reads its reports with `server.seen`. */
export const stories = defineSubject({
  features: { stories: true },
  routes: () => [post('/device/stories-tray-log')],
});
