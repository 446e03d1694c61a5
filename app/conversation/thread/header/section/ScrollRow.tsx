import type { ReactNode } from 'react';
import { ScrollStrip } from '~/shell/ui/tabs/ScrollStrip';

const arrowStep = (width: number) => Math.max(60, 0.6 * width);

/** A row of chips that may be wider than the screen. It starts at its end, where the most specific ones are. */
export const ScrollRow = ({
  className,
  testId,
  children,
}: {
  className?: string;
  testId: string;
  children: ReactNode;
}) => (
  <ScrollStrip startAtEnd step={arrowStep} className={className} testId={testId}>
    <div>{children}</div>
  </ScrollStrip>
);
