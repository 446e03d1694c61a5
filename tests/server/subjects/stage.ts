/*
 * Keeps a list of screens and answers from it: one route lists them, one sets a screen's stage
 * mode, and one picks the screen to follow and hands it to `changeFollow`. The routes and the
 * samples share one array, taken out of the state.
 */
import { HttpError } from '../http/answers';
import { get, post } from '../http/route';
import { defineSubject } from '../subject';
import { changeFollow } from './follow';

const self = 'this-device';

/** The other devices that can show what plays, and that this one can follow. */
export const stage = defineSubject({
  features: { stage: true },
  state: () => ({ screens: [] as { id: string; name: string; stage: string; auto: boolean }[] }),
  routes: ({ screens }, server) => [
    get('/devices/stage', () => ({
      self,
      screens: screens.map((screen) => ({ ...screen, stage_live: screen.stage === 'on' })),
    })),
    post('/devices/stage', ({ body }) => {
      const screen = screens.find(({ id }) => id === body.id);
      if (!screen) throw new HttpError(404, 'no such device');
      if (typeof body.auto === 'boolean') screen.auto = body.auto;
      // Anything but `on` falls back to the screen's `auto` setting, so that must be updated
      // first: `off` sent with `auto: true` gives `auto`.
      screen.stage = (body.stage === 'on' && 'on') || (screen.auto ? 'auto' : 'off');
      const live = screen.stage === 'on';
      return { stage: { mode: screen.stage, auto: screen.auto, live, ...(live && { by: self, by_name: 'Phone' }) } };
    }),
    post(
      '/devices/follow',
      ({ body }) => {
        // Takes the first listed screen that the request names. With no match, or no array, empty
        // strings are passed on.
        const followed = screens.find(({ id }) => Array.isArray(body.phones) && body.phones.includes(id));
        changeFollow(server, { phone: followed?.id ?? '', name: followed?.name ?? '' });
      },
      { adminOnly: true },
    ),
  ],
  // Adds to the array in place, because the routes hold that same array and would not see a new
  // one.
  samples: ({ screens }) =>
    screens.push(
      { id: 'tv', name: 'Living-room TV', stage: 'off', auto: false },
      { id: 'kitchen', name: 'Kitchen tablet', stage: 'auto', auto: true },
    ),
});
