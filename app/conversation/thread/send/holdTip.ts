import { useState } from 'react';
import * as v from 'valibot';
import { flag, number } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { useCountedTip } from '~/shell/tips/useTip';

const shownMs = 8_000;
const showsOnSends = [3, 10, 25];

const record = storedStore('mivora.holdTip', v.object({ sends: number, done: flag }), { sends: 0, done: false });

const countSend = () => record.set((now) => ({ ...now, sends: now.sends + 1 }));
/** Whether the next send to be counted is one that shows the tip. */
const isDue = () => !record.get().done && showsOnSends.includes(record.get().sends + 1);

/** The tip that the send key can be held for a new chat. */
export function useHoldTip() {
  /** The number of sends on which the tip was due. Such a send counts once the tip shows, so the next one asks again. */
  const [asked, setAsked] = useState(0);
  const [shown, hide] = useCountedTip({
    when: asked > 0,
    occasion: asked,
    shownMs,
    hasShowingsLeft: isDue,
    count: countSend,
  });
  return {
    shown,
    countSend: () => (isDue() ? setAsked((times) => times + 1) : countSend()),
    hide,
    never() {
      record.set((now) => ({ ...now, done: true }));
      hide();
    },
  };
}
