/*
 * Shows the chats section of the menu and, when it is unfolded, its filtered conversation list.
 * `ChatsPart` holds the kind of chats shown, and passes the list and its loading state on to
 * `ChatsList`. The other filters live in the `chatsView` and `chatsQuery` stores, so a change in
 * `ChatsTools` also reaches the chats page. The kind gets into the store only when that page is
 * opened from here.
 */
import { useState } from 'react';
import { Link } from 'react-router';
import { threadPath } from '~/core/net/links/threadLinks';
import { useServersInUse } from '~/core/servers/pairingHooks';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import type { MissingServer } from '~/core/sessions/reads/serverParts';
import { useSessionStates } from '~/core/sessions/reads/states';
import { seenVersion } from '~/core/sessions/seen/seen';
import { unsentChanges } from '~/core/sessions/sends/sends';
import { type Translate, useTranslate } from '~/i18n/runtime';
import type { Load } from '~/lib/async/useLoad';
import { liveReaders, useStore } from '~/lib/store';
import { showAllAccounts, useHiddenAccounts } from '~/sessions/chats/accounts';
import { sortInForce } from '~/sessions/chats/arrangeList';
import {
  chatsShowLabels,
  chatsSortLabels,
  chatsViewLabel,
  filterPills,
  knownState,
  stateFilterLabels,
} from '~/sessions/chats/chatsFilters';
import {
  type ChatsKind,
  type ChatsView,
  chatsQuery,
  chatsView,
  clearedFilters,
  setChatsKind,
} from '~/sessions/chats/chatsView';
import { LeftOutNote } from '~/sessions/chats/LeftOutNote';
import { mayHaveMore } from '~/sessions/chats/leftOut';
import { type MenuChatRow, menuChats } from '~/sessions/chats/menuRows';
import { ListToolsBar, useListMenus } from '~/shell/controls/ListToolsBar';
import { MissingServers } from '~/shell/controls/servers/ServerStrip';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { FoldKey, SectionTab, useMenuPart } from '~/shell/nav/menu/menuParts';
import type { MenuPartProps } from '~/shell/nav/menu/SectionMenu';
import { SearchLink } from '~/shell/nav/SearchLink';
import { MenuChoices, MenuItem } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { ChatsSpaces } from './ChatsSpaces';

interface ChatsToolsProps {
  view: ChatsView;
  query: string;
  leave: () => void;
}

/** Search, filter and sort controls for the menu's conversation list. */
function ChatsTools({ view, query, leave }: ChatsToolsProps) {
  const t = useTranslate();
  // `open` names one menu at a time, so the filter and sort menus cannot both be open. `keys` also
  // carries the refs that the popovers are anchored to.
  const { keys, open, close } = useListMenus();

  // Writes only the changed fields on top of what the store holds. The `view` given here is a copy
  // with the menu's own kind and no server, so storing it whole would overwrite the chats page's
  // choices. Each choice also closes the open menu.
  const change = (fields: Partial<ChatsView>) => {
    chatsView.set((now) => ({ ...now, ...fields }));
    close();
  };
  // The sort in force can differ from the stored one. When it is `own`, the order belongs to what
  // is shown: the key then takes its name from that filter, and the sort menu has a single,
  // already chosen entry that just closes it.
  const sort = sortInForce(view.show, view.sort);
  const sortName = sort === 'own' ? chatsShowLabels[view.show] : chatsSortLabels[sort];
  const showLabel = t('threads.showLabel', { show: chatsViewLabel(view, t) });
  const sortLabel = t('threads.sortLabel', { sort: t(sortName) });
  return (
    <>
      <ListToolsBar
        id="menu-chats-filter"
        {...keys}
        filterLabel={showLabel}
        sortLabel={sortLabel}
        pills={filterPills(view, change, t)}
        onClearAll={() => change(clearedFilters)}
        query={query}
        setQuery={chatsQuery.set}
        placeholder={t('chats.filterPlaceholder')}
        search={<SearchLink q={query} label={t('nav.searchEverything')} onClick={leave} />}
      />
      {open === 'filter' && (
        <PopoverMenu anchor={keys.filterRef} align="left" label={showLabel} className="filter-menu" onClose={close}>
          <MenuChoices labels={chatsShowLabels} value={view.show} onChoose={(show) => change({ show })} />
        </PopoverMenu>
      )}
      {open === 'sort' && (
        <PopoverMenu anchor={keys.sortRef} label={sortLabel} className="sort-menu" onClose={close}>
          {sort === 'own' ? (
            <MenuItem chosen onClick={close}>
              {t(sortName)}
            </MenuItem>
          ) : (
            <MenuChoices labels={chatsSortLabels} value={sort} onChoose={(sort) => change({ sort })} />
          )}
        </PopoverMenu>
      )}
    </>
  );
}

function dotClass({ people, live, state }: MenuChatRow): string {
  // A chat with people keeps the same dot in every state. For the rest, an unfamiliar state still
  // counts as live, while a row that is not live is shelved even if a state is known.
  if (people) return 'dot person';
  return live ? `dot ${knownState(state) ?? 'live'}` : 'dot shelved';
}

/** A row's state as text. */
function statusText({ live, state, unread }: MenuChatRow, t: Translate): string {
  // `live` is checked first, so a state left over for a shelved row is not shown as its present
  // one. A live, unread row gets both texts with a dot between them.
  const known = live && knownState(state);
  return [known && t(stateFilterLabels[known]), unread && t(chatsShowLabels.unread)].filter(Boolean).join(' · ');
}

/** How the list is read. */
type ListLoad = Pick<Load<unknown>, 'data' | 'error' | 'loading' | 'reload'>;

/**
 * `ChatsPart` takes these as its remaining props and hands them on unread. `list` is what is
 * shown, while `load` tells how its reading goes; a list can be there while a fresh one is still
 * loading.
 */
interface ListSource {
  list?: TargetsList;
  load: ListLoad;
  /** Conversations that have rested for a month are missing. */
  lacksOlder: boolean;
  /** The servers whose conversations may be missing. */
  missing: MissingServer[];
}

interface ChatsListProps extends ListSource {
  kind: ChatsKind;
  setKind: (kind: ChatsKind) => void;
  onAll: () => void;
  leave: () => void;
}

/**
 * Ties `menuChats` to the seen marks and the unsent changes, which are not among its arguments.
 * Made once outside the component, so that each render gives `useStore` the same object.
 */
const readers = liveReaders({ menuChats }, seenVersion, unsentChanges);

/** The menu's conversation list with its filters and sorting, which it shares with the chats page. */
function ChatsList({ list, load, lacksOlder, missing, kind, setKind, onAll, leave }: ChatsListProps) {
  const t = useTranslate();
  const stored = useStore(chatsView);
  // The menu has its own kind, and ignores a server chosen in the store. The overrides come after
  // the spread, so they win, and they stay out of the store.
  const view = { ...stored, kind, server: null };
  const hiddenAccounts = useHiddenAccounts();
  const servers = useServersInUse();
  const query = useStore(chatsQuery);
  // The states already in memory are enough: opening the menu must not start a poll.
  const states = useSessionStates(false);
  // No list yet counts as no sessions, which `mayHaveMore` is also told below.
  const sessions = list?.sessions ?? [];
  // `hidden` tells the note under the list what the filters have left out.
  const { rows, hidden } = useStore(readers).menuChats(sessions, hiddenAccounts, states, view, query, t);
  const showAll = () => {
    // `older` is put back after the cleared filters, so older conversations that were asked for do
    // not vanish again. The chosen spaces, the hidden accounts and the kind are reset as well. The
    // typed query is not reset here.
    chatsView.set((now) => ({ ...now, ...clearedFilters, older: now.older, spaces: [] }));
    showAllAccounts();
    setKind('all');
  };
  // The load state matters only while there are no rows. During loading its data is withheld, so
  // that an empty stored list does not pass for the final answer, and the empty text also waits
  // until no more can be expected. The strip of missing servers needs rows and no query, while the
  // hint needs a query or no rows, so the two never show together. A query of spaces counts as
  // none for both.
  return (
    <div className="menu-chats">
      <ChatsSpaces list={list} states={states} view={view} leave={leave} />
      <ChatsTools view={view} query={query} leave={leave} />
      <LoadState
        of={rows.length ? undefined : { ...load, data: load.loading ? undefined : list }}
        empty={rows.length === 0 && !mayHaveMore(missing, sessions.length === 0) && t('chats.empty')}
        typed={query}
      />
      <ul>
        <SortedKeys>
          {rows.map((row) => (
            <li key={row.session}>
              <Link
                className={row.unread ? 'menu-chat unread' : 'menu-chat'}
                to={threadPath(row.session)}
                state={{ title: row.title }}
                title={statusText(row, t) || undefined}
                onClick={leave}
              >
                <span className={dotClass(row)} />
                <span className="chat-title">{row.title || row.session.slice(0, 8)}</span>
              </Link>
            </li>
          ))}
        </SortedKeys>
      </ul>
      {!query.trim() && rows.length > 0 && <MissingServers servers={servers} missing={missing} />}
      {list && !load.loading && (query.trim() || !rows.length) && (
        <div className="hint">
          <LeftOutNote
            hidden={hidden}
            older={lacksOlder}
            servers={missing}
            query={query}
            onShowAll={showAll}
            onOlder={() => chatsView.set((now) => ({ ...now, older: true }))}
            onRetry={load.reload}
          />
        </div>
      )}
      <button type="button" className="menu-chat all-chats" onClick={onAll}>
        {t('nav.allChats')}
      </button>
    </div>
  );
}

type ChatsPartProps = MenuPartProps & ListSource;

/** The menu's chats section: its link, the People and Agents filters, and the list when unfolded. */
export function ChatsPart({ current, navigation, leave, ...source }: ChatsPartProps) {
  const t = useTranslate();
  const [unfolded, toggle] = useMenuPart('chats');
  // The stored kind is read only once, as the start value. Later presses in the menu change this
  // copy alone, and later changes in the store do not move it.
  const [kind, setKind] = useState<ChatsKind>(() => chatsView.get().kind);

  // The kind is stored before navigating, and it is also passed along with the section.
  const openPage = (shown: ChatsKind) => {
    setChatsKind(shown);
    navigation.toSection('chats', { kind: shown });
  };
  // The first press filters the list in place; a second one opens the chats page.
  const press = (pressed: ChatsKind) => (unfolded && kind !== pressed ? setKind(pressed) : openPage(pressed));
  // A pill looks and reads as pressed only while the list is unfolded. With the list folded, a
  // press on People goes straight to the page. Unfolded and showing all, the first press filters
  // to people and the next one opens the page.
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
  // The section's tab follows the same rule with `all`: if the unfolded list shows people, it
  // first goes back to all chats. The button under the list skips that step and opens the page
  // with the kind shown now.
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
      {unfolded && <ChatsList {...source} kind={kind} setKind={setKind} onAll={() => openPage(kind)} leave={leave} />}
    </li>
  );
}
