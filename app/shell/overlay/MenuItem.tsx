import type { ButtonHTMLAttributes } from 'react';

interface MenuItemProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** Given for a choice among others: whether this one is in force. */
  chosen?: boolean;
}

/** One line of a menu. */
export function MenuItem({ chosen, className = '', ...rest }: MenuItemProps) {
  const role = chosen === undefined ? { role: 'menuitem' } : { role: 'menuitemradio', 'aria-checked': chosen };
  return <button type="button" className={`menu-item ${chosen ? 'on' : ''} ${className}`.trim()} {...role} {...rest} />;
}
