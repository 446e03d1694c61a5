import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';

interface NewChatFoldProps {
  title: string;
  /** What is chosen now. */
  value: string;
  open: boolean;
  onToggle: () => void;
  children: ReactNode;
}

/** One choice of the sheet: a line with its value, which opens to show the options. */
export const NewChatFold = ({ title, value, open, onToggle, children }: NewChatFoldProps) => (
  <section className="new-fold">
    <button type="button" className="new-fold-head" aria-expanded={open} onClick={onToggle}>
      <strong>{title}</strong> <span>{value}</span>
      <ChevronRight size="1.1em" aria-hidden />
    </button>
    {open && <div className="new-fold-body">{children}</div>}
  </section>
);
