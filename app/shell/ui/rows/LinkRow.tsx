import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { Button } from '~/shell/ui/Button';
import { RowText } from './RowText';

interface LinkRowProps {
  label: ReactNode;
  hint?: ReactNode;
  icon?: ReactNode;
  /** A path of the app. Without one the row is a button, as for opening a sheet. */
  to?: string;
  onClick?: () => void;
  /** The row's anchor on the page. */
  id?: string;
  testId?: string;
}

/** A row that leads to another page or sheet. */
export function LinkRow({ label, hint, icon, to, onClick, id, testId }: LinkRowProps) {
  const shared = { className: 'ui-row-main', 'data-testid': testId, onClick };
  const content = (
    <>
      {icon && <span className="ui-row-icon">{icon}</span>}
      <RowText label={label} hint={hint} />
      <ChevronRight className="ui-row-chevron" aria-hidden />
    </>
  );
  return (
    <div className="ui-row" id={id}>
      {to === undefined ? (
        <Button {...shared}>{content}</Button>
      ) : (
        <Link to={to} {...shared}>
          {content}
        </Link>
      )}
    </div>
  );
}
