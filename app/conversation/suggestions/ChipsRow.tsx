import { type ReactNode, useRef } from 'react';
import * as v from 'valibot';
import { useTranslate } from '~/i18n/runtime';
import { flagForm, storedStore, useStore } from '~/lib/store';
import { ChipTip } from './ChipTip';
import { useChipsTip } from './useChipsTip';
import { useRowOverflow } from './useRowOverflow';

const tuckedChips = storedStore('mivora.chat.suggestionTucked', v.boolean(), false, flagForm);

/** How much of the row's width an arrow scrolls by. */
const step = 0.7;

interface ChipsRowProps {
  replySet: string;
  actionSet: string;
  children: ReactNode;
}

/** The chips under a reply: all of them, or folded into one line that scrolls. */
export function ChipsRow({ replySet, actionSet, children }: ChipsRowProps) {
  const t = useTranslate();
  const tucked = useStore(tuckedChips);
  const row = useRef<HTMLDivElement>(null);
  const { left, right } = useRowOverflow(row, tucked);
  const { tip, hide, never } = useChipsTip({ replySet, actionSet, goesOn: right });

  const arrow = (direction: 1 | -1) => {
    const [sign, label, testId] =
      direction < 0
        ? ['‹', t('composer.chipsLeft'), 'chips-arrow-left']
        : ['›', t('composer.chipsRight'), 'chips-more'];
    const scroll = () => {
      const width = row.current?.clientWidth ?? 0;
      row.current?.scrollBy({ left: direction * step * width, behavior: 'smooth' });
    };
    return (
      <button
        type="button"
        className="icon"
        data-testid={testId}
        aria-label={label}
        title={label}
        onPointerDown={(event) => event.preventDefault()}
        onClick={scroll}
      >
        {sign}
      </button>
    );
  };
  const fold = t(tucked ? 'composer.suggestionOpen' : 'composer.suggestionTuck');
  const faded = `${left ? ' fade-left' : ''}${right ? ' fade-right' : ''}`;
  return (
    <>
      {tip && <ChipTip testId={tip.testId} words={t(tip.text)} aim={tip.aim} onClose={hide} onNever={never} />}
      <div className="reply-chips-row" data-testid="reply-chips-row">
        {left && arrow(-1)}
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
        {right && arrow(1)}
        <button
          type="button"
          className="icon suggestion-tuck"
          aria-expanded={!tucked}
          aria-label={fold}
          title={fold}
          onClick={() => tuckedChips.set(!tucked)}
        >
          {tucked ? '▾' : '▴'}
        </button>
      </div>
    </>
  );
}
