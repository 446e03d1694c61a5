/*
 * Shows the open thread's actions under a head that folds them. The fold state comes from
 * `useMenuPart`, so it outlasts the menu, which is unmounted when it closes.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useMenuPart } from './menuParts';

interface ThisChatProps {
  title?: string;
  /**
   * Stands inside an element with the role `menu`, so its buttons should have the role `menuitem`,
   * as the head does. It is mounted only while the part is unfolded, so any state within is lost
   * on folding.
   */
  children: ReactNode;
}

/** The menu's actions for the open thread. */
export function ThisChat({ title, children }: ThisChatProps) {
  const t = useTranslate();
  // This part starts unfolded; the store records only that the user has changed that.
  const [unfolded, toggle] = useMenuPart('chat');
  const label = t('nav.thisChat');
  return (
    <li className="menu-chat-row">
      <div role="menu" data-testid="menu-chat" aria-label={label}>
        <button
          type="button"
          role="menuitem"
          className="menu-chat-head"
          data-testid="menu-chat-fold"
          aria-expanded={unfolded}
          onClick={toggle}
        >
          <span>{label}</span>
          {title && (
            <span className="menu-chat-title" data-testid="menu-chat-title">
              {title}
            </span>
          )}
          <span className="menu-fold" aria-hidden="true">
            {unfolded ? <ChevronDown size="1em" aria-hidden /> : <ChevronRight size="1em" aria-hidden />}
          </span>
        </button>
        {unfolded && children}
      </div>
    </li>
  );
}
