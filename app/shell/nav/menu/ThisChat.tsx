import { ChevronDown, ChevronRight } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { ChatMenuGrid, type ChatMenuItem } from './ChatMenuGrid';
import { useMenuPart } from './menuParts';

/** Builds the open thread's actions, given functions that close the menu and show a note under the actions. */
export type BuildChatMenu = (close: () => void, showNote: (text: string) => void) => ChatMenuItem[];

interface ThisChatProps {
  build: BuildChatMenu;
  title?: string;
  leave: () => void;
}

/** The menu's actions for the open thread. */
export function ThisChat({ build, title, leave }: ThisChatProps) {
  const t = useTranslate();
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
        {unfolded && <ChatMenuGrid build={(showNote) => build(leave, showNote)} />}
      </div>
    </li>
  );
}
