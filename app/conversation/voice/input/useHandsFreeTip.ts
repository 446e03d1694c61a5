import { useEffect, useState } from 'react';
import * as v from 'valibot';
import { flag, number } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { tipsOn } from '~/shell/tips/tips';
import { useHideOtherTips } from '~/shell/tips/useTip';

const shownMs = 8_000;
const showsOnStarts = 3;

const record = storedStore('mivora.handsFreeTip', v.object({ starts: number, done: flag }), { starts: 0, done: false });

/** Counts a start, and returns whether the tip is due. */
function countHandsFreeStart(): boolean {
  const { starts, done } = record.get();
  if (done) return false;
  record.set({ starts: starts + 1, done });
  return starts < showsOnStarts;
}

export type HandsFreeTip = ReturnType<typeof useHandsFreeTip>;

/** The tip that explains the mic key, for the first few times that hands-free is turned on. */
export function useHandsFreeTip(on: boolean) {
  const [shown, setShown] = useState(false);
  useHideOtherTips(shown);
  const hide = () => setShown(false);
  useEffect(() => {
    if (!on || !tipsOn()) return;
    const timers = [setTimeout(() => setShown(countHandsFreeStart())), setTimeout(() => setShown(false), shownMs)];
    return () => {
      for (const timer of timers) clearTimeout(timer);
      setShown(false);
    };
  }, [on]);
  const never = () => {
    record.set((now) => ({ ...now, done: true }));
    hide();
  };
  return { shown, hide, never };
}
