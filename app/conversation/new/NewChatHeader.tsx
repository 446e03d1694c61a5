import { useLocation, useNavigate } from 'react-router';
import { isSameServer, serverKeyAt } from '~/core/net/routing/byServer';
import type { ServerInUse } from '~/core/servers/pairings';
import { hostOf } from '~/core/servers/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { isRecord } from '~/lib/data/records';
import { menuEntry } from '~/sessions/menu/menuEntry';
import { actionLabelKey } from '~/sessions/menu/threadActions';
import { ServerStrip } from '~/shell/controls/servers/ServerStrip';
import { BackButton } from '~/shell/nav/back/BackButton';
import { ChatMenuGrid } from '~/shell/nav/menu/ChatMenuGrid';
import { Nav } from '~/shell/nav/Nav';
import { prepareFor } from './choices';
import type { NewChatSheet } from './sheet/NewChatSheets';

interface NewChatHeaderProps {
  title: string;
  /** A chat with a person has no project. */
  hasProject: boolean;
  /** The one that is to hold the chat. */
  server: string;
  servers: ServerInUse[];
  openSheet: (sheet: NewChatSheet) => void;
}

/** The title with this chat's menu, and the choice of the server that is to hold it. */
export function NewChatHeader({ title, hasProject, server, servers, openSheet }: NewChatHeaderProps) {
  const t = useTranslate();
  const navigate = useNavigate();
  const { search, state } = useLocation();
  const chosen = servers.find(({ base }) => isSameServer(base, server));
  // The words may be for a server that the user has signed out of since.
  const gone = { base: server, name: hostOf(server), current: false };
  const choose = (base: string | null) => {
    if (!base || base === chosen?.base) return;
    prepareFor(base);
    // A reload begins there, too. The folder that a link named is the other server's.
    const query = new URLSearchParams(search);
    query.delete('cwd');
    query.set('server', serverKeyAt(base));
    // The page that the chat is about comes along, but only the other server has asked for this phone's microphone.
    const kept = { ...(isRecord(state) && state), micAsk: undefined };
    void navigate({ search: `${query}` }, { replace: true, state: kept });
  };
  const menuItems = (close: () => void, note: (text: string) => void) => {
    const item = (key: 'move' | 'link' | 'speech', sheet: NewChatSheet, testId?: string) => {
      const action = { key, label: t(actionLabelKey(key)), testId, onPick: () => openSheet(sheet) };
      return { ...menuEntry(action, { t, note, close, flat: true }), group: 0, order: undefined };
    };
    const project = hasProject ? [item('move', 'place', 'new-project-item')] : [];
    return [...project, item('link', 'link'), item('speech', 'speech')];
  };
  return (
    <>
      <header className="bar">
        <Nav
          current="chats"
          inside
          name={title}
          under={<BackButton />}
          chat={(close) => <ChatMenuGrid build={(note) => menuItems(close, note)} />}
          chatTitle={title}
        />
      </header>
      {/* A person is among the contacts of one server. */}
      {hasProject && (
        <ServerStrip
          servers={chosen || !servers.length ? servers : [...servers, gone]}
          on={chosen?.base ?? server}
          all={false}
          onChoose={choose}
        />
      )}
    </>
  );
}
