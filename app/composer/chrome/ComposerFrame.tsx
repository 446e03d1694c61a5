import type { ComponentProps, ReactNode } from 'react';
import { type ComposerText, useHasText } from '~/composer/composerText';
import { useBoxFocus } from './boxFocus';
import { ComposerGrip } from './ComposerGrip';
import { useFoldClasses } from './thin';
import './composer.css';

/**
 * The frame of every composer: it has the size grip, and folds into one row while idle. Its children are rows; those
 * of class `composer-entry` (the text box) and `composer-row` (the keys) share the one row when folded.
 */
export function ComposerFrame({ className = '', children, ...rest }: ComponentProps<'div'>) {
  useBoxFocus();
  useFoldClasses();
  return (
    <div className={`composer ${className}`.trim()} {...rest}>
      <ComposerGrip />
      {children}
    </div>
  );
}

/** Holds keys at the start of the text box's first line in thin mode. They give way once there is text. */
export function BoxLeadHolder({ text, children }: { text: ComposerText; children: ReactNode }) {
  const hasText = useHasText(text);
  return (
    <div className={hasText ? 'box-lead gone' : 'box-lead'} data-testid="box-lead">
      {children}
    </div>
  );
}
