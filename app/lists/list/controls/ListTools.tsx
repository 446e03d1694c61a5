/*
 * Connects a list's search, filter and sort controls to the settings of its mode. The bar shows
 * the query, the key labels and a pill for what is in force; its keys set one local value that
 * says which menu, if any, is mounted below it. Filters are stored in the list's settings and
 * hidden accounts in a store of their own, so the pills are drawn from both and clearing
 * everything has to touch both.
 */
import { useRef, useState } from 'react';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { type ListView, listSettings } from '~/lists/model/listView';
import type { NewChatTarget } from '~/lists/model/newChatTarget';
import { filterKeyLabel } from '~/lists/model/viewLabels';
import { accountsOfRooms, showAllAccounts, useHiddenAccounts } from '~/sessions/chats/accounts';
import { chatsShowLabels } from '~/sessions/chats/chatsLabels';
import { clearedFilters } from '~/sessions/chats/chatsView';
import { filterPills } from '~/sessions/chats/filterPills';
import { type FilterPill, ListToolsBar } from '~/shell/controls/listTools/ListToolsBar';
import { SearchLink } from '~/shell/nav/SearchLink';
import { FilterMenu } from './FilterMenu';
import { SortMenu } from './SortMenu';

const searchBoxes = {
  threads: { id: 'thread-filter', placeholder: 'threads.filterPlaceholder' },
  chats: { id: 'chats-filter', placeholder: 'chats.filterPlaceholder' },
  messages: { id: 'room-filter', placeholder: 'messages.filterPlaceholder' },
} as const;

/**
 * Sums up all hidden accounts in at most one pill, returned as an array so that the caller can
 * spread it among the filter pills, where an empty one adds nothing.
 */
function hiddenAccountsPill(rows: SessionRow[], hidden: ReadonlySet<string>, t: Translate): FilterPill[] {
  if (!hidden.size) return [];
  // The rows have to include hidden accounts for a name to be found. The name is used only when
  // exactly one account is hidden.
  const account = accountsOfRooms(rows, hidden, t).find(({ id }) => hidden.has(id))?.label;
  // One hidden account is named, while three give the counting text with n as 3.
  const label = hidden.size > 1 ? t('chats.accountsHidden', { n: hidden.size }) : t('chats.accountHidden', { account });
  // Clearing the pill shows every hidden account again, not just one.
  return [{ key: 'accounts', label, clear: showAllAccounts }];
}

interface ListToolsProps {
  view: ListView;
  /** The list's rows before any filter, those of hidden accounts included. */
  rows: SessionRow[];
  networks: ReadonlyMap<string, string>;
  newChat: NewChatTarget;
}

/** A list's filter key, search box and sort key, with their menus and the filters in force. */
export function ListTools({ view, rows, networks, newChat }: ListToolsProps) {
  const t = useTranslate();
  // Each ref goes both to the bar, for its key, and to the matching menu as the anchor, so the
  // menu can be placed by the key that opened it.
  const filterKey = useRef<HTMLButtonElement>(null);
  const sortKey = useRef<HTMLButtonElement>(null);
  // One value for both menus means that they cannot be open together. With the filter menu open,
  // the sort key replaces it, and a second press on the filter key sets undefined and closes it.
  const [open, setOpen] = useState<'filter' | 'sort'>();
  const settings = listSettings[view.mode];
  // Read from a store of its own, since the view does not carry the search text; the bar writes
  // back through settings.query.set.
  const query = useStore(settings.query);
  const hidden = useHiddenAccounts();
  const hasRooms = view.mode !== 'threads';
  const { id, placeholder } = searchBoxes[view.mode];
  // An id without a known name is shown unchanged in the key's label and the pills.
  const netName = (net: string) => networks.get(net) ?? net;
  const close = () => setOpen(undefined);

  // Resets the filters first and then, in chats and messages, the hidden accounts. Threads skip
  // the second step, because hiding accounts is not part of that list. The search text is not
  // reset here.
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
        filterRef={filterKey}
        filterLabel={filterKeyLabel(view, view.net === null ? undefined : netName(view.net), t)}
        filterOpen={open === 'filter'}
        onFilter={() => setOpen(open === 'filter' ? undefined : 'filter')}
        sortRef={sortKey}
        sortLabel={t('threads.sortLabel', { sort: t(settings.sorts.get(view.sort) ?? 'threads.sortRecent') })}
        sortOpen={open === 'sort'}
        onSort={() => setOpen(open === 'sort' ? undefined : 'sort')}
        pills={[
          ...filterPills(view, settings.change, {
            defaultShow: 'active',
            showLabel: t(chatsShowLabels[view.show]),
            netName,
            t,
          }),
          ...(hasRooms ? hiddenAccountsPill(rows, hidden, t) : []),
        ]}
        onClearAll={clearAll}
        search={
          view.mode === 'messages' ? (
            <SearchLink q={query} agent="matrix" label={t('messages.searchTexts')} />
          ) : (
            <SearchLink q={query} label={t('nav.searchEverything')} />
          )
        }
      />
      {open === 'filter' && (
        <FilterMenu anchor={filterKey} view={view} rows={rows} networks={networks} newChat={newChat} onClose={close} />
      )}
      {open === 'sort' && <SortMenu anchor={sortKey} view={view} onClose={close} />}
    </>
  );
}
