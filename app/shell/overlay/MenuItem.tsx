import { Button, type ButtonProps } from '~/shell/ui/Button';

interface MenuItemProps extends ButtonProps {
  /** Given for a choice among others: whether this one is in force. */
  chosen?: boolean;
}

/** One line of a menu. */
export function MenuItem({ chosen, className = '', children, ...rest }: MenuItemProps) {
  const isChoice = chosen !== undefined;
  const role = isChoice ? { role: 'menuitemradio', 'aria-checked': chosen } : { role: 'menuitem' };
  return (
    <Button className={`menu-item ${chosen ? 'on' : ''} ${className}`.trim()} {...role} {...rest}>
      {isChoice && (
        <span className="menu-mark" aria-hidden="true">
          {chosen && '✓'}
        </span>
      )}
      {children}
    </Button>
  );
}
