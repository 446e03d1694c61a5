/*
 * Puts together the controls above a list and wires them to that list's settings. ListControls
 * takes the data apart, picks the strips that suit the mode and hands the rest to ListTools, which
 * draws the bar and opens one menu at a time. Changes go to listSettings for the mode or to the
 * store of hidden accounts, and return as new data. Different controls get different sets of rows,
 * so these must not be swapped.
 */
import { isNative } from '~/core/device/bridge';
import type { SessionRow } from '~/core/model/sessionRow';
import { useFeature } from '~/core/net/features/featureHooks';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import type { ListData } from '~/lists/list/useListData';
import { type ListView, listSettings, sortsFor } from '~/lists/model/listView';
import { networksOf } from '~/lists/model/menuOptions';
import { filterKeyLabel } from '~/lists/model/viewLabels';
import { hiddenAccountsPill, showAllAccounts, useHiddenAccounts } from '~/sessions/chats/accounts';
import { filterPills } from '~/sessions/chats/chatsFilters';
import { clearedFilters } from '~/sessions/chats/chatsView';
import type { NewChatTarget } from '~/sessions/spaces/newChatTarget';
import { ListToolsBar, useListMenus } from '~/shell/controls/ListToolsBar';
import { MissingServers, ServerStrip } from '~/shell/controls/servers/ServerStrip';
import { SearchLink } from '~/shell/nav/SearchLink';
import { Pill } from '~/shell/ui/Pill';
import { ScrollStrip } from '~/shell/ui/tabs/ScrollStrip';
import { SpaceChips } from './ChatsStrips';
import { FilterMenu } from './FilterMenu';
import { ProjectStrip } from './ProjectStrip';
import { SortMenu } from './SortMenu';
import './controls.css';

/**
 * The dynamic import lets the bundler keep the stories in a chunk of their own, apart from the
 * code that every list needs.
 */
const LazyStories = lazyPart(async () => (await import('~/lists/stories/Stories')).Stories);

/** Social sites' stories above the chats, on the phone and with a server that offers them. */
function StoriesRow() {
  const enabled = useFeature('stories');
  // The hook is called on its own line above, because behind the && it would not run on every
  // render. The lazy part is rendered only after both tests pass.
  return enabled && isNative() && <LazyStories />;
}

/**
 * Each mode has its own id for the search box and its own translation key. The const assertion
 * keeps the keys as literal types, which a typed translate function can check.
 */
const searchBoxes = {
  threads: { id: 'thread-filter', placeholder: 'threads.filterPlaceholder' },
  chats: { id: 'chats-filter', placeholder: 'chats.filterPlaceholder' },
  messages: { id: 'room-filter', placeholder: 'messages.filterPlaceholder' },
} as const;

interface ListToolsProps {
  view: ListView;
  /** The list's rows before any filter, those of hidden accounts included. */
  rows: SessionRow[];
  /**
   * Names for the network ids; an id that is absent here is shown as it is.
   */
  networks: ReadonlyMap<string, string>;
  newChat: NewChatTarget;
}

/** A list's filter key, search box and sort key, with their menus and the filters in force. */
function ListTools({ view, rows, networks, newChat }: ListToolsProps) {
  const t = useTranslate();
  // The hook holds which menu is open and the refs of the two keys. The refs serve twice: the bar
  // receives them through keys, and each menu uses one as its anchor.
  const { keys, open, close } = useListMenus();
  const settings = listSettings[view.mode];
  // The search text lives in the settings' own store, not in the view, so clearing the filters
  // through settings.change is separate from setting the query.
  const query = useStore(settings.query);
  const hidden = useHiddenAccounts();
  // Hidden accounts concern the lists with rooms, that is chats and messages. Threads neither show
  // their pill nor reset them.
  const hasRooms = view.mode !== 'threads';
  const { id, placeholder } = searchBoxes[view.mode];
  // Falls back to the raw id, so that a filter on a network missing from the map still has a
  // label.
  const netName = (net: string) => networks.get(net) ?? net;

  // Two stores have to be reset: the filters of this list, and the hidden accounts, which the view
  // does not hold. Without the second step their pill would remain after everything else was
  // cleared.
  function clearAll() {
    settings.change(clearedFilters);
    if (hasRooms) showAllAccounts();
  }
  return (
    <>
      <ListToolsBar
        id={id}
        query={query}
        setQuery={settings.query.set}
        placeholder={t(placeholder)}
        {...keys}
        filterLabel={filterKeyLabel(view, view.net === null ? undefined : netName(view.net), t)}
        sortLabel={t('threads.sortLabel', { sort: t(sortsFor(view).get(view.sort) ?? 'threads.sortRecent') })}
        pills={[
          ...filterPills(view, settings.change, t, netName),
          ...(hasRooms ? hiddenAccountsPill(rows, hidden, t) : []),
        ]}
        onClearAll={clearAll}
        search={
          view.mode === 'messages' ? (
            <SearchLink q={query} rooms label={t('messages.searchTexts')} />
          ) : (
            <SearchLink q={query} label={t('nav.searchEverything')} />
          )
        }
      />
      {open === 'filter' && (
        <FilterMenu
          anchor={keys.filterRef}
          view={view}
          rows={rows}
          networks={networks}
          newChat={newChat}
          onClose={close}
        />
      )}
      {open === 'sort' && <SortMenu anchor={keys.sortRef} view={view} onClose={close} />}
    </>
  );
}

/**
 * Offers the networks as pills for a quick choice; null stands for all of them, just as in the
 * filter menu, and both write the same net field.
 */
function NetworksStrip({ networks, chosen }: { networks: ReadonlyMap<string, string>; chosen: string | null }) {
  const t = useTranslate();
  // Fixed to the messages, the only mode in which ListControls draws this strip.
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
  // The project strip and the networks are worked out from rows, the space chips count serverRows,
  // and the tools get allRows. The last must still hold hidden accounts, or the menu and the pill
  // could not name them.
  const { view, rows, serverRows, allRows, servers, missing, server, spaces, projectMail, newChat } = data;
  const { mode } = view;
  // The chosen network is passed along with the rows. The one map then serves the strip, the
  // filter menu and the labels, so that they agree on names.
  const networks = networksOf(rows, view.net);
  // The messages only report missing servers, and only when there are rows; the other modes get a
  // strip on which a server can be chosen. The network strip needs at least two networks, since
  // with one there is nothing to switch between.
  return (
    <div className="list-controls">
      {mode === 'chats' && <StoriesRow />}
      {mode === 'messages' ? (
        // An empty list says by itself what it lacks.
        rows.length > 0 && <MissingServers servers={servers} missing={missing} />
      ) : (
        <ServerStrip
          servers={servers}
          missing={missing}
          on={server}
          onChoose={(base) => listSettings[mode].change({ server: base })}
        />
      )}
      {mode === 'threads' && <ProjectStrip rows={rows} chosen={view.project} mail={projectMail} />}
      {mode === 'chats' && <SpaceChips view={view} rows={serverRows} spaces={spaces} />}
      {mode === 'messages' && networks.size > 1 && <NetworksStrip networks={networks} chosen={view.net} />}
      <ListTools view={view} rows={allRows} networks={networks} newChat={newChat} />
    </div>
  );
}
