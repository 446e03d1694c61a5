/*
 * Decides whether the hands-free tip may still appear, from a stored record of how often it was
 * counted and whether it was turned off for good.
 */
import * as v from 'valibot';
import { flag, number } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { useCountedTip } from '~/shell/tips/useTip';

const shownMs = 8_000;
const maxShowings = 3;

const record = storedStore('mivora.handsFreeTip', v.object({ starts: number, done: flag }), { starts: 0, done: false });

const countStart = () => record.set((now) => ({ ...now, starts: now.starts + 1 }));

export type HandsFreeTip = ReturnType<typeof useHandsFreeTip>;

/** The tip that explains the mic key, for the first few times that hands-free is turned on. */
export function useHandsFreeTip(on: boolean) {
  const [shown, hide] = useCountedTip({
    when: on,
    urgent: true,
    shownMs,
    // Counts of 0, 1 and 2 pass and 3 doesn't; `done` ends it at any count.
    hasShowingsLeft: () => !record.get().done && record.get().starts < maxShowings,
    count: countStart,
  });
  // Unlike `hide` alone, this also outlasts the current showing.
  const never = () => {
    record.set((now) => ({ ...now, done: true }));
    hide();
  };
  return { shown, hide, never };
}
