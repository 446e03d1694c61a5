import type { ReactNode } from 'react';

/** One line that says how something went: read out at once when it failed, in its turn otherwise. */
export const Note = ({
  failed = false,
  testId,
  children,
}: {
  failed?: boolean;
  testId?: string;
  children: ReactNode;
}) => (
  <p className={failed ? 'status failed' : 'status'} role={failed ? 'alert' : 'status'} data-testid={testId}>
    {children}
  </p>
);
