import { type ReactNode, useLayoutEffect, useRef } from 'react';

interface OutcomeProps {
  failed?: boolean;
  testId?: string;
  children: ReactNode;
}

/** What came of a key that has gone. It takes the focus of that key, so that another press there does nothing. */
export function Outcome({ failed = false, testId, children }: OutcomeProps) {
  const line = useRef<HTMLParagraphElement>(null);
  useLayoutEffect(() => {
    if (document.activeElement === document.body) line.current?.focus({ preventScroll: true });
  }, []);
  return (
    <p
      ref={line}
      tabIndex={-1}
      className={failed ? 'status failed' : 'status'}
      role={failed ? 'alert' : 'status'}
      data-testid={testId}
    >
      {children}
    </p>
  );
}
