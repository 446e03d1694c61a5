import type { OrgListenState } from '~/core/api/organiser/orgListen';

/** The commands of the player for notes and documents. "seek" and "skip" take seconds. */
export type OrgListenAction =
  | 'pause'
  | 'resume'
  | 'toggle'
  | 'stop'
  | 'seek'
  | 'skip'
  | 'prev'
  | 'next'
  | 'mute'
  | 'speed0'
  | `${'speed' | 'vol'}${'+' | '-'}`;

export const idleOrgListen: OrgListenState = {
  state: 'idle',
  speed: 1,
  muted: false,
  chapters: [],
  doc: '',
  path: '',
  title: '',
};

/** A jump stops this far before the end, so that it does not end the reading. */
const endMarginMs = 500;

const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(value, max));

/** The state that a command is expected to lead to. */
export function orgListenReducer(st: OrgListenState, action: OrgListenAction, arg?: number): OrgListenState {
  const moveTo = (ms: number) => ({ ...st, pos_ms: clamp(ms, 0, st.dur_ms ? st.dur_ms - endMarginMs : Infinity) });
  const changeSpeed = (by: number) => ({ ...st, speed: Math.round(clamp(st.speed + by, 0.5, 3) * 100) / 100 });
  const changeVolume = (by: number) => ({ ...st, volume: clamp((st.volume ?? 100) + by, 0, 150) });
  switch (action) {
    case 'pause':
      return { ...st, state: 'paused' };
    case 'resume':
      return { ...st, state: 'playing', pos_ms: st.state === 'ended' ? 0 : st.pos_ms };
    case 'toggle':
      return orgListenReducer(st, st.state === 'playing' ? 'pause' : 'resume');
    case 'stop':
      return idleOrgListen;
    case 'seek':
      return arg === undefined ? st : moveTo(arg * 1000);
    case 'skip':
      return arg === undefined ? st : moveTo((st.pos_ms ?? 0) + arg * 1000);
    case 'speed+':
      return changeSpeed(0.1);
    case 'speed-':
      return changeSpeed(-0.1);
    case 'speed0':
      return { ...st, speed: 1 };
    case 'vol+':
      return changeVolume(10);
    case 'vol-':
      return changeVolume(-10);
    case 'mute':
      return { ...st, muted: !st.muted };
    default:
      return st;
  }
}
