import { ChevronDown } from 'lucide-react';
import type { HTMLAttributes, ReactNode } from 'react';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { Button } from '~/shell/ui/Button';
import { RowText } from './RowText';

interface ListProps extends HTMLAttributes<HTMLUListElement> {
  testId?: string;
}

/** The list that `ListRow`s stand in. A late answer puts no other row under a finger that is on its way. */
export function List({ testId, className = '', children, ...rest }: ListProps) {
  return (
    <ul className={`ui-list ${className}`.trim()} data-testid={testId} {...rest}>
      <SortedKeys>{children}</SortedKeys>
    </ul>
  );
}

interface ListRowProps extends Omit<HTMLAttributes<HTMLLIElement>, 'onClick'> {
  label: ReactNode;
  hint?: ReactNode;
  /** An icon, an avatar or a thumbnail. */
  icon?: ReactNode;
  /** Keys or a badge at the end of the row, outside what `onClick` covers. */
  end?: ReactNode;
  /** Makes the icon and the text a button. */
  onClick?: () => void;
  waits?: boolean;
  /** For a row whose button folds its children in and out. */
  expanded?: boolean;
  testId?: string;
  /** Goes on the button that `onClick` makes. */
  keyTestId?: string;
}

/** One item of a `List`. Its children (details, a form, a `Confirm`) show below it; other props go on the item. */
export function ListRow(props: ListRowProps) {
  const {
    label,
    hint,
    icon,
    end,
    onClick,
    waits,
    expanded,
    testId,
    keyTestId,
    className = '',
    children,
    ...rest
  } = props;
  const content = (
    <>
      {icon && <span className="ui-row-icon">{icon}</span>}
      <RowText label={label} hint={hint} />
    </>
  );
  return (
    <li className={`ui-row ${className}`.trim()} data-testid={testId} {...rest}>
      <div className="ui-row-line">
        {onClick ? (
          <Button
            className="ui-row-main"
            waits={waits}
            aria-expanded={expanded}
            data-testid={keyTestId}
            onClick={onClick}
          >
            {content}
            {expanded !== undefined && <ChevronDown className="ui-row-chevron" aria-hidden />}
          </Button>
        ) : (
          <div className="ui-row-main">{content}</div>
        )}
        {end && <div className="ui-row-end">{end}</div>}
      </div>
      <div className="ui-row-details">{children}</div>
    </li>
  );
}
