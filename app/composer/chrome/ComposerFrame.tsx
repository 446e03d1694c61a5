import type { ComponentProps } from 'react';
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
