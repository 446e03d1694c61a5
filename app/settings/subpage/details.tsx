import { Lock } from 'lucide-react';
import type { ReactNode } from 'react';

/** A label in bold and its value; nothing without a value. */
export function Fact({ label, testId, children }: { label: string; testId?: string; children: ReactNode }) {
  if (!children) return null;
  return (
    <p data-testid={testId}>
      <b>{label}</b> {children}
    </p>
  );
}

/** The lock after the name of a private persona. */
export const PrivateMark = ({ label }: { label: string }) => (
  <Lock className="private-mark" size="0.9em" role="img" aria-label={label} />
);
