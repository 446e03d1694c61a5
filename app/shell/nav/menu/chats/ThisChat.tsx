import { useTranslate } from '~/i18n/runtime';
import { useMenuPart } from '~/shell/nav/menu/menuParts';
import { ChatMenuGrid, type ChatMenuItem } from './ChatMenuGrid';

/** Gives the keys of the open thread: called with how to close the menu, and how to say something under the keys. */
export type BuildChatMenu = (close: () => void, showNote: (text: string) => void) => ChatMenuItem[];

interface ThisChatProps {
  build: BuildChatMenu;
  title?: string;
  leave: () => void;
}

/** What can be done with the thread that the menu was opened on. */
export function ThisChat({ build, title, leave }: ThisChatProps) {
  const t = useTranslate();
  const [unfolded, toggle] = useMenuPart('chat');
  const label = t('nav.thisChat');
  return (
    <li className="menu-chat-row">
      <section data-testid="menu-chat" aria-label={label}>
        <button
          type="button"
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
            {unfolded ? '▾' : '▸'}
          </span>
        </button>
        {unfolded && <ChatMenuGrid build={(showNote) => build(leave, showNote)} />}
      </section>
    </li>
  );
}
