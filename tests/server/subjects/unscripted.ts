import { get, post } from '../http/route';
import { defineSubject } from '../subject';

/** Neutral answers for paths that the app calls and no subject serves. A subject that takes one over removes it here. */
export const unscripted = defineSubject({
  // The app assumes these unless they are denied. The subject that serves one switches it on.
  features: { org: false, music: false, contacts: false, bridges: false, personas: false },
  routes: () => [
    get('/screen/now', () => ({ on: false, pause: false })),
    post('/device/app'),
    post('/device/log'),
    post('/device/mic'),
    post('/follow/trace'),
  ],
});
