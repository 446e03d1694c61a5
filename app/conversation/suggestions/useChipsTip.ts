import { useEffect, useState } from 'react';
import type { TextKey } from '~/i18n/runtime';
import type { Anchors } from '~/shell/gestures/tail';
import { countShowing, dismissTipForever, useTipsOn } from '~/shell/tips/tips';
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
    // Deferred, so that chips that disappear at once do not use up a showing.
    const timer = setTimeout(() => setFirst(due.find(({ key }) => countShowing(key, maxShowings)) ?? null));
    return () => {
      clearTimeout(timer);
      setFirst(undefined);
    };
  }, [on, replySet, actionSet]);
  const [showsMore, hideMore, neverMore] = useTip(more.key, maxShowings, moreToRight && first === null, replySet);

  const hide = () => setFirst(null);
  const never = () => {
    if (first) dismissTipForever(first.key);
    hide();
  };
  if (first) return { tip: first, hide, never };
  return { tip: showsMore ? more : undefined, hide: hideMore, never: neverMore };
}
