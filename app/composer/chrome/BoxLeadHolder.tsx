import type { ReactNode } from 'react';
import { type ComposerText, useHasText } from '~/composer/composerText';

/** Holds keys at the start of the text box's first line in thin mode. They give way once there is text. */
export function BoxLeadHolder({ text, children }: { text: ComposerText; children: ReactNode }) {
  const hasText = useHasText(text);
  return (
    <div className={hasText ? 'box-lead gone' : 'box-lead'} data-testid="box-lead">
      {children}
    </div>
  );
}
