import { useSearchParams } from 'react-router';
import type { ServerInUse } from '~/core/pairing/pairings';
import { useTranslate } from '~/i18n/runtime';
import { menuEntry } from '~/sessions/menu/menuEntry';
import { threadActionLabels } from '~/sessions/menu/threadActions';
import { ServerStrip } from '~/shell/controls/servers/ServerStrip';
import { BackButton } from '~/shell/nav/back/BackButton';
import type { BuildChatMenu } from '~/shell/nav/menu/ThisChat';
import { Nav } from '~/shell/nav/Nav';
import type { NewChatSheet } from './sheet/NewChatSheets';

interface NewChatHeaderProps {
  title: string;
  /** A chat with a person has no project. */
  hasProject: boolean;
  server: string | null;
  servers: ServerInUse[];
  openSheet: (sheet: NewChatSheet) => void;
}

/** The title with this chat's menu, and the choice of the server that is to hold it. */
export function NewChatHeader({ title, hasProject, server, servers, openSheet }: NewChatHeaderProps) {
  const t = useTranslate();
  const [query, setQuery] = useSearchParams();
  const current = servers.find((one) => one.current)?.base ?? null;

  const chat: BuildChatMenu = (close, note) => {
    const item = (key: 'move' | 'link' | 'speech', sheet: NewChatSheet, testId?: string) => {
      const action = { key, label: t(threadActionLabels[key]), testId, onPick: () => openSheet(sheet) };
      return { ...menuEntry(action, { t, note, close, flat: true }), group: 0, order: undefined };
    };
    const project = hasProject ? [item('move', 'place', 'new-project-item')] : [];
    return [...project, item('link', 'link'), item('speech', 'speech')];
  };
  const chooseServer = (base: string | null) => {
    const target = base === current ? null : base;
    if (target === server) return;
    const next = new URLSearchParams(query);
    if (target) next.set('server', target);
    else next.delete('server');
    setQuery(next, { replace: true });
  };
  return (
    <>
      <header className="bar">
        <Nav current="chats" inside name={title} under={<BackButton />} chat={chat} chatTitle={title} />
      </header>
      <ServerStrip servers={servers} on={server ?? current} all={false} onChoose={chooseServer} />
    </>
  );
}
