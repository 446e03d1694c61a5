import { useTranslate } from '~/i18n/runtime';
import type { ListData } from '~/lists/list/useListData';
import { listSettings } from '~/lists/model/listView';
import { networksOf } from '~/lists/model/menuOptions';
import { StoriesRow } from '~/lists/stories/StoriesRow';
import { ServerStrip } from '~/shell/controls/servers/ServerStrip';
import { Pill } from '~/shell/ui/Pill';
import { ScrollStrip } from '~/shell/ui/tabs/ScrollStrip';
import { SpaceChips } from './ChatsStrips';
import { ListTools } from './ListTools';
import { ProjectStrip } from './ProjectStrip';
import './controls.css';

function NetworksStrip({ networks, chosen }: { networks: ReadonlyMap<string, string>; chosen: string | null }) {
  const t = useTranslate();
  const { change } = listSettings.messages;
  return (
    <ScrollStrip chosen={chosen} className="note-views">
      <nav className="pills" aria-label={t('messages.menuService')}>
        <Pill on={chosen === null} onClick={() => change({ net: null })}>
          {t('nav.messagesAll')}
        </Pill>
        {[...networks].map(([net, name]) => (
          <Pill key={net} on={net === chosen} onClick={() => change({ net })}>
            {name}
          </Pill>
        ))}
      </nav>
    </ScrollStrip>
  );
}

/** Everything above a list by which the user narrows and orders it. */
export function ListControls({ data }: { data: ListData }) {
  const { view, rows, allRows, servers, server, spaces, projectMail, newChat } = data;
  const { mode } = view;
  const networks = networksOf(rows, view.net);
  return (
    <div className="list-controls">
      {mode === 'chats' && <StoriesRow />}
      {mode !== 'messages' && (
        <ServerStrip servers={servers} on={server} onChoose={(base) => listSettings[mode].change({ server: base })} />
      )}
      {mode === 'threads' && <ProjectStrip rows={rows} chosen={view.project} mail={projectMail} />}
      {mode === 'chats' && <SpaceChips view={view} rows={rows} spaces={spaces} />}
      {mode === 'messages' && networks.size > 1 && <NetworksStrip networks={networks} chosen={view.net} />}
      <ListTools view={view} rows={allRows} networks={networks} newChat={newChat} />
    </div>
  );
}
