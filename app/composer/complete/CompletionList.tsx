import type { ReactNode } from 'react';
import { keepFocus } from '~/shell/gestures/keyboard';
import './complete.css';

interface CompletionOption {
  key: string;
  title: string;
  detail?: string;
  onPick: () => void;
}

interface CompletionListProps {
  label: string;
  className?: string;
  options: CompletionOption[];
  /** Shown under the options. */
  children?: ReactNode;
}

/** The list that pops up above the composer. Pressing it leaves the focus in the text box; Tab reaches it. */
export function CompletionList({ label, className = '', options, children }: CompletionListProps) {
  return (
    <div className="mention-anchor" onPointerDownCapture={keepFocus} data-no-sheet-drag>
      <div className={`menu mention-list ${className}`.trim()}>
        {options.length > 0 && (
          <div role="listbox" aria-label={label}>
            {options.map(({ key, title, detail, onPick }) => (
              <button
                key={key}
                type="button"
                className="menu-item"
                role="option"
                aria-selected={false}
                onClick={onPick}
              >
                <span className="mention-title">{title}</span>{' '}
                {detail && <span className="mention-project">{detail}</span>}
              </button>
            ))}
          </div>
        )}
        {children}
      </div>
    </div>
  );
}
