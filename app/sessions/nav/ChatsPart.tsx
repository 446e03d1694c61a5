import { useState } from 'react';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import { useTranslate } from '~/i18n/runtime';
import { type ChatsKind, chatsView, setChatsKind } from '~/sessions/chats/chatsView';
import { FoldKey } from '~/shell/nav/menu/FoldKey';
import { useMenuPart } from '~/shell/nav/menu/menuParts';
import type { MenuPartProps } from '~/shell/nav/menu/SectionMenu';
import { SectionTab } from '~/shell/nav/menu/SectionTab';
import { ChatsList } from './ChatsList';

interface ChatsPartProps extends MenuPartProps {
  list?: TargetsList;
}

/** The menu's chats section: its link, the People and Agents filters, and the list when unfolded. */
export function ChatsPart({ current, list, navigation, leave }: ChatsPartProps) {
  const t = useTranslate();
  const [unfolded, toggle] = useMenuPart('chats');
  const [kind, setKind] = useState<ChatsKind>(() => chatsView.get().kind);

  const openPage = (shown: ChatsKind) => {
    setChatsKind(shown);
    navigation.toSection('chats', { kind: shown });
  };
  // The first press filters the list in place; a second one opens the chats page.
  const press = (pressed: ChatsKind) => (unfolded && kind !== pressed ? setKind(pressed) : openPage(pressed));
  const kindKey = (own: 'people' | 'agents', label: string) => (
    <button
      type="button"
      className={unfolded && kind === own ? 'pill menu-kind on' : 'pill menu-kind'}
      aria-pressed={unfolded && kind === own}
      onClick={() => press(own)}
    >
      {label}
    </button>
  );
  return (
    <li>
      <div className="menu-row">
        <SectionTab section="chats" current={current} onPick={() => press('all')} />
        <span className="menu-keys">
          {kindKey('people', t('chats.kindPeople'))}
          {kindKey('agents', t('chats.kindAgents'))}
          <FoldKey name={t('nav.chats')} unfolded={unfolded} onToggle={toggle} />
        </span>
      </div>
      {unfolded && <ChatsList list={list} kind={kind} onAll={() => openPage(kind)} leave={leave} />}
    </li>
  );
}
