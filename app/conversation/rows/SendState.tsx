import type { ReactNode } from 'react';

/** The line under a message that is not with the agent yet. */
export const SendState = ({ text, children }: { text: string; children?: ReactNode }) => (
  <p className="send-state" role="status">
    <span>{text}</span>
    {children}
  </p>
);
