import type { ReactNode } from 'react';
import { BackButton } from './back/BackButton';

interface SubPageProps {
  title: string;
  /** Keys at the end of the bar, such as a reload key. */
  actions?: ReactNode;
  /** Takes the place of the back key, title and actions, as while selecting. */
  bar?: ReactNode;
  className?: string;
  testId?: string;
  children: ReactNode;
}

/** A page below another one: a bar with the back key and the title, and one readable column. */
export function SubPage({ title, actions, bar, className = '', testId, children }: SubPageProps) {
  return (
    <div className={`page ${className}`.trim()} data-testid={testId}>
      <header className="bar">
        {bar || (
          <>
            <BackButton />
            <h1>{title}</h1>
            {actions}
          </>
        )}
      </header>
      <main className="settings">{children}</main>
    </div>
  );
}
