import { type PointerAt, slop, travelOf } from '~/shell/gestures/press';

const longestTap = 500;

/** Whether a press that is here now can still be a tap. */
export function isStillTap(start: PointerAt, now: PointerAt): boolean {
  const { dx, dy, ms } = travelOf(start, now);
  return Math.hypot(dx, dy) <= slop && ms <= longestTap;
}
