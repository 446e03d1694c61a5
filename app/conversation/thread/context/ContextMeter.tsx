/*
 * Turns the thread's context use into one percentage, which drives the badge's text, its fill and
 * its full look alike. The badge is also a button, and a click goes to the caller.
 */
import type { CSSProperties } from 'react';
import type { ContextUse } from '~/core/thread/state';
import { formatNumber, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { contextFullPercent, contextHint, contextPercent } from './contextWindow';
import './context.css';

/** A badge that says how full the agent's context window is. */
export function ContextMeter({ context, onOpen }: { context: ContextUse; onOpen: () => void }) {
  const t = useTranslate();
  // Counts from 0 upwards in whole percents: 85 goes into --used as 85%, while the percent style
  // multiplies by 100 and so needs 0.85.
  const pct = contextPercent(context);
  return (
    <button
      type="button"
      className={classNames('badge context-meter', pct >= contextFullPercent && 'full')}
      style={{ '--used': `${pct}%` } as CSSProperties}
      data-testid="context-meter"
      title={contextHint(t, context)}
      onClick={onOpen}
    >
      {formatNumber(pct / 100, { style: 'percent' })} {t('thread.contextWord')}
    </button>
  );
}
