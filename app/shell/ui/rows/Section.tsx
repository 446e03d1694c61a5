import { type HTMLAttributes, type ReactNode, useId } from 'react';
import './rows.css';

interface SectionProps extends Omit<HTMLAttributes<HTMLElement>, 'title'> {
  title?: ReactNode;
  /** A remark under the card. */
  hint?: ReactNode;
  /** A key or a count at the end of the title's line. */
  end?: ReactNode;
  testId?: string;
}

/** A titled card of rows, or of anything else, on a page. In a sheet it has no frame. */
export function Section({ title, hint, end, testId, className = '', children, ...rest }: SectionProps) {
  const id = useId();
  return (
    <section
      className={`ui-section ${className}`.trim()}
      aria-labelledby={title ? id : undefined}
      data-testid={testId}
      {...rest}
    >
      {title && (
        <div className="ui-section-head">
          <h2 id={id}>{title}</h2>
          {end}
        </div>
      )}
      <div className="ui-section-body">{children}</div>
      {hint && <p className="hint">{hint}</p>}
    </section>
  );
}
