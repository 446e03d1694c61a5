import { useEffect, useState } from 'react';
import type { TextKey } from '~/i18n/runtime';
import type { Anchors } from '~/shell/gestures/tail';
import { hasShowingsLeft, useTipsOn } from '~/shell/tips/tips';
import { useTip } from '~/shell/tips/useTip';

const maxShowings = 3;

const near = (selector: string) => (tip: HTMLElement) => tip.parentElement?.querySelector(selector);

interface Tip {
  testId: string;
  key: string;
  text: TextKey;
  aim: (tip: HTMLElement) => Anchors;
}

const replies: Tip = {
  testId: 'chips-tip',
  key: 'mivora.chipsTip',
  text: 'composer.chipsTip',
  aim: near('.reply-chip[data-n]'),
};
const actions: Tip = {
  testId: 'action-tip',
  key: 'mivora.actionChipTip',
  text: 'composer.actionTip',
  aim: near('.action-chip'),
};
const more: Tip = {
  testId: 'chips-more-tip',
  key: 'mivora.chipsMoreTip',
  text: 'composer.chipsScrollTip',
  aim: near('.chips-more'),
};

interface ChipsState {
  /** The sets on offer; empty when there is none. */
  replySet: string;
  actionSet: string;
  /** More chips lie beyond the row's right edge. */
  moreToRight: boolean;
}

/** The one tip to show above the chips, if any, and functions to close it for now or for good. */
export function useChipsTip({ replySet, actionSet, moreToRight }: ChipsState) {
  const on = useTipsOn();
  /** The tip about replies or actions: undefined until decided, null when neither is due. */
  const [first, setFirst] = useState<Tip | null>();
  useEffect(() => {
    if (!on) return;
    const due = [...(replySet ? [replies] : []), ...(actionSet ? [actions] : [])];
    const timer = setTimeout(() => setFirst(due.find(({ key }) => hasShowingsLeft(key, maxShowings)) ?? null));
    return () => {
      clearTimeout(timer);
      setFirst(undefined);
    };
  }, [on, replySet, actionSet]);

  const tip = first ?? more;
  const isDue = first ? true : first === null && moreToRight;
  const [shown, hide, never] = useTip(tip.key, maxShowings, isDue, first ? `${replySet}|${actionSet}` : replySet);
  const andThenMore = (close: () => void) => () => {
    close();
    setFirst(null);
  };
  return { tip: shown ? tip : undefined, hide: andThenMore(hide), never: andThenMore(never) };
}
