import { ChevronDown, ChevronUp } from 'lucide-react';
import { Fragment, type ReactNode, useEffect, useRef, useState } from 'react';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { scrollMotion } from '~/lib/dom/layout';
import { ActionArrow } from '~/shell/controls/ActionArrow';
import { keepFocus } from '~/shell/gestures/keyboard';
import { Tip } from '~/shell/tips/Tip';
import type { Anchors } from '~/shell/tips/tail';
import { hasShowingsLeft, useTipsOn } from '~/shell/tips/tips';
import { useTip } from '~/shell/tips/useTip';
import { Key } from '~/shell/ui/Key';
import { useSuggestionTucked } from './chips';
import { useRowOverflow } from './useRowOverflow';

const maxShowings = 3;

const near = (selector: string) => (tip: HTMLElement) => tip.parentElement?.querySelector(selector);

interface ChipsTip {
  name: string;
  key: string;
  text: TextKey;
  aim: (tip: HTMLElement) => Anchors;
}

const replies: ChipsTip = {
  name: 'chips-tip',
  key: 'mivora.chipsTip',
  text: 'composer.chipsTip',
  aim: near('.reply-chip[data-n]'),
};
const actions: ChipsTip = {
  name: 'action-tip',
  key: 'mivora.actionChipTip',
  text: 'composer.actionTip',
  aim: near('.action-chip'),
};
const more: ChipsTip = {
  name: 'chips-more-tip',
  key: 'mivora.chipsMoreTip',
  text: 'composer.chipsScrollTip',
  aim: near('.chips-more'),
};

/** Draws the mark of the action chips, which is no character, where a text has "⚙". */
const withActionArrows = (text: string) =>
  text.split('⚙').map((part, at) => (
    <Fragment key={part}>
      {at > 0 && <ActionArrow />}
      {part}
    </Fragment>
  ));

const firstDue = (tips: ChipsTip[]) => tips.find(({ key }) => hasShowingsLeft(key, maxShowings)) ?? null;

interface ChipsState {
  /** The sets on offer; empty when there is none. */
  replySet: string;
  actionSet: string;
  /** More chips lie beyond the row's right edge. */
  moreToRight: boolean;
}

/** The one tip to show above the chips, if any, and functions to close it for now or for good. */
function useChipsTip({ replySet, actionSet, moreToRight }: ChipsState) {
  const on = useTipsOn();
  /** The tip about replies or actions: undefined until decided, null when neither is due. */
  const [first, setFirst] = useState<ChipsTip | null>();
  useEffect(() => {
    if (!on) return;
    const due = [...(replySet ? [replies] : []), ...(actionSet ? [actions] : [])];
    const timer = setTimeout(() => setFirst(firstDue(due)));
    return () => {
      clearTimeout(timer);
      setFirst(undefined);
    };
  }, [on, replySet, actionSet]);

  const tip = first ?? more;
  const isDue = first ? true : first === null && moreToRight;
  const [shown, hide, never] = useTip(tip.key, maxShowings, isDue, first ? `${replySet}|${actionSet}` : replySet);
  const andThenNext = (close: () => void) => () => {
    close();
    setFirst(tip === replies && actionSet ? firstDue([actions]) : null);
  };
  return { tip: shown ? tip : undefined, hide: andThenNext(hide), never: andThenNext(never) };
}

/** How much of the row's width an arrow scrolls by. */
const step = 0.7;

interface ArrowProps {
  sign: string;
  label: string;
  testId: string;
  onPress: () => void;
}

/** Scrolls the row. The text box keeps the focus, and with it the on-screen keyboard. */
const Arrow = ({ sign, label, testId, onPress }: ArrowProps) => (
  <Key
    look="icon"
    className={testId}
    data-testid={testId}
    aria-label={label}
    title={label}
    onPointerDownCapture={keepFocus}
    onClick={onPress}
  >
    {sign}
  </Key>
);

interface ChipsRowProps {
  replySet: string;
  actionSet: string;
  children: ReactNode;
}

/** The chips under a reply: all of them, or folded into one line that scrolls. */
export function ChipsRow({ replySet, actionSet, children }: ChipsRowProps) {
  const t = useTranslate();
  const { on: tucked, toggle } = useSuggestionTucked();
  const row = useRef<HTMLDivElement>(null);
  const { left, right } = useRowOverflow(row, tucked);
  const { tip, hide, never } = useChipsTip({ replySet, actionSet, moreToRight: right });

  const scroll = (direction: 1 | -1) => {
    const width = row.current?.clientWidth ?? 0;
    row.current?.scrollBy({ left: direction * step * width, behavior: scrollMotion() });
  };
  const fold = t(tucked ? 'composer.suggestionOpen' : 'composer.suggestionTuck');
  const faded = `${left ? ' fade-left' : ''}${right ? ' fade-right' : ''}`;
  return (
    <>
      {tip && (
        <Tip name={tip.name} aim={tip.aim} onClose={hide} onNever={never}>
          {withActionArrows(t(tip.text))}
        </Tip>
      )}
      <div className="reply-chips-row" data-testid="reply-chips-row">
        {left && (
          <Arrow sign="‹" label={t('composer.chipsLeft')} testId="chips-arrow-left" onPress={() => scroll(-1)} />
        )}
        {/* biome-ignore lint/a11y/useSemanticElements: a field set is for a form */}
        <div
          ref={row}
          className={tucked ? `reply-chips tucked${faded}` : 'reply-chips'}
          role="group"
          aria-label={t('composer.chips')}
          data-testid="reply-chips"
        >
          {children}
        </div>
        {right && <Arrow sign="›" label={t('composer.chipsRight')} testId="chips-more" onPress={() => scroll(1)} />}
        <Key
          look="icon"
          className="suggestion-tuck"
          aria-expanded={!tucked}
          aria-label={fold}
          title={fold}
          onClick={toggle}
        >
          {tucked ? <ChevronDown size="1em" aria-hidden /> : <ChevronUp size="1em" aria-hidden />}
        </Key>
      </div>
    </>
  );
}
