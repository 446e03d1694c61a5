import { useEffect, useState } from 'react';
import type { TextKey } from '~/i18n/runtime';
import type { Anchors } from '~/shell/gestures/tail';
import { countShowing, dismissTipForever, useTipsOn } from '~/shell/tips/tips';
import { useTip } from '~/shell/tips/useTip';

const mostTimes = 3;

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
  aim: near('[data-testid="reply-chip"]'),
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
  aim: near('[data-testid="chips-more"]'),
};

interface Occasion {
  /** The sets on offer; empty where there is none. */
  replySet: string;
  actionSet: string;
  /** The row goes on to the right. */
  goesOn: boolean;
}

/** The one tip that the chips have to tell now, if any, and how to close it, for now or for good. */
export function useChipsTip({ replySet, actionSet, goesOn }: Occasion) {
  const on = useTipsOn();
  /** Undefined until it is clear whether the chips themselves have something to tell; null when they have not. */
  const [first, setFirst] = useState<Tip | null>();
  useEffect(() => {
    if (!on) return;
    const due = [...(replySet ? [replies] : []), ...(actionSet ? [actions] : [])];
    // A moment later, so that chips that come and go at once have told nothing.
    const timer = setTimeout(() => setFirst(due.find(({ key }) => countShowing(key, mostTimes)) ?? null));
    return () => {
      clearTimeout(timer);
      setFirst(undefined);
    };
  }, [on, replySet, actionSet]);
  const [showsMore, hideMore, neverMore] = useTip(more.key, mostTimes, goesOn && first === null, replySet);

  const hide = () => setFirst(null);
  const never = () => {
    if (first) dismissTipForever(first.key);
    hide();
  };
  if (first) return { tip: first, hide, never };
  return { tip: showsMore ? more : undefined, hide: hideMore, never: neverMore };
}
