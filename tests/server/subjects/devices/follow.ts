import type { FollowState } from '~/core/api/devices/stage';
import { get, post, sessionEvents } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';

const nobody: FollowState = { phone: '', name: '', view: '', session: '', path: '', title: '' };

/** Which other device this one mirrors, and whether it is a stage. */
export const follow = defineSubject({
  features: { follow: true },
  state: () => ({ current: nobody }),
  routes: (state, server) => [
    get('/device/follow', () => state.current),
    post('/device/follow', ({ body }) =>
      body.on === false ? changeFollow(server, { ...nobody, stage: state.current.stage }) : state.current,
    ),
    post('/device/stage', ({ body }) =>
      body.on === false ? changeFollow(server, { stage: undefined }) : state.current,
    ),
    post('/device/view'),
    sessionEvents('follow', () => [['follow', state.current]]),
  ],
});

/** Changes what the device follows, and tells its stream. */
export function changeFollow(server: StandIn, change: Partial<FollowState>): FollowState {
  const state = server.state(follow);
  state.current = { ...state.current, ...change };
  server.feed('follow').push('follow', state.current);
  return state.current;
}
