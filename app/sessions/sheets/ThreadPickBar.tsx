/*
 * Draws a row of kind pills over a search bar whose two keys open a filter menu and a sort menu.
 * The parent owns the view and the query, while `useListMenus` tracks which menu is open. Pills,
 * menu choices and the clearing keys all end in `change`, which closes the menu, stores the whole
 * view and hands it to the parent.
 */
import { type PickView, writePickView } from '~/core/sessions/drafts/picker';
import { useTranslate } from '~/i18n/runtime';
import { ListToolsBar, useListMenus } from '~/shell/controls/ListToolsBar';
import { MenuChoices } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';

/**
 * The key order here is the order of the pills, and each value is the translation key of its
 * label.
 */
export const pickKinds = { all: 'chats.kindAll', people: 'chats.kindPeople', agents: 'chats.kindAgents' } as const;
/**
 * Serves both as the filter menu's choices and as the lookup for the current label, so every value
 * that `view.show` can take needs an entry.
 */
export const pickShows = { all: 'threads.showAll', live: 'threads.showLive', closed: 'threads.showClosed' } as const;
const sorts = { recent: 'threads.sortRecent', name: 'messages.sortName', project: 'threads.sortProject' } as const;

interface ThreadPickBarProps {
  view: PickView;
  setView: (view: PickView) => void;
  id?: string;
  query: string;
  setQuery: (text: string) => void;
  placeholder: string;
  autoFocus?: boolean;
}

/** The tools above a list in which the user picks a conversation. The next such list opens with the same choices. */
export function ThreadPickBar({ view, setView, ...search }: ThreadPickBarProps) {
  const t = useTranslate();
  const { keys, open, close } = useListMenus();

  const change = (part: Partial<PickView>) => {
    // Only the given part changes: `{ show: 'all' }` applied to agents, live, by project gives
    // agents, all, by project.
    const next = { ...view, ...part };
    close();
    // Without this write the choice would last only as long as the parent's state.
    writePickView(next);
    setView(next);
  };
  // Resets the show filter alone; kind and sort stay. It is the one filter that gets a pill here,
  // so the same function also serves as the bar's clear-all.
  const showAll = () => change({ show: 'all' });
  const showLabel = t(pickShows[view.show]);
  const menu = { align: 'left', onClose: close } as const;

  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: no form, so no fieldset */}
      <div className="pills note-views project-strip chats-kinds" role="group" aria-label={t('share.findThread')}>
        {(Object.keys(pickKinds) as PickView['kind'][]).map((kind) => (
          <button
            key={kind}
            type="button"
            className={kind === view.kind ? 'pill note-view on' : 'pill note-view'}
            aria-pressed={kind === view.kind}
            onClick={() => change({ kind })}
          >
            {t(pickKinds[kind])}
          </button>
        ))}
      </div>
      <ListToolsBar
        {...search}
        boxClass="share-find-box"
        inputClass="share-find"
        {...keys}
        filterLabel={t('threads.showLabel', { show: showLabel })}
        pills={view.show === 'all' ? [] : [{ key: 'show', label: showLabel, clear: showAll }]}
        onClearAll={showAll}
        sortLabel={t('threads.sortLabel', { sort: t(sorts[view.sort]) })}
      />
      {open === 'filter' && (
        <PopoverMenu
          anchor={keys.filterRef}
          label={t('threads.filterMenu')}
          className="sort-menu filter-menu"
          {...menu}
        >
          <MenuChoices labels={pickShows} value={view.show} onChoose={(show) => change({ show })} />
        </PopoverMenu>
      )}
      {open === 'sort' && (
        <PopoverMenu anchor={keys.sortRef} label={t('threads.sortMenu')} className="sort-menu" {...menu}>
          <MenuChoices labels={sorts} value={view.sort} onChoose={(sort) => change({ sort })} />
        </PopoverMenu>
      )}
    </>
  );
}
