import * as v from 'valibot';
import { flag, number } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { useTimedState } from '~/lib/useTimedState';
import { tipsOn } from '~/shell/tips/tips';
import { useHideOtherTips } from '~/shell/tips/useTip';

const shownMs = 8_000;
const showsOnSends = [3, 10, 25];

const record = storedStore('mivora.holdTip', v.object({ sends: number, done: flag }), { sends: 0, done: false });

/** Counts a send, and returns whether the tip is due. */
function countHoldTipSend(): boolean {
  const { sends, done } = record.get();
  if (done) return false;
  record.set({ sends: sends + 1, done });
  return showsOnSends.includes(sends + 1);
}

/** The tip that the send key can be held for a new chat. */
export function useHoldTip() {
  const [shown = false, setShown] = useTimedState<boolean>(shownMs);
  useHideOtherTips(shown);
  return {
    shown,
    countSend() {
      if (tipsOn() && countHoldTipSend()) setShown(true);
    },
    hide: () => setShown(),
    never() {
      record.set((now) => ({ ...now, done: true }));
      setShown();
    },
  };
}
