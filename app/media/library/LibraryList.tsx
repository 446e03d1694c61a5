/*
 * Puts a whole library list together: head, tools, tips, rows and the sheets for saved items.
 * `List` creates one `LibraryModel` and one `SavedItems` per mount, subscribes to their stores and
 * derives from the model's state the `view` that its children draw. Choices made in the children
 * call the model, whose new state renders everything again. Depending on that view, the body is
 * the catalogue, the user's own rows or a loading state. Inside the player, the head, the link
 * form and the tip are left out.
 */
import { useState } from 'react';
import type { LibraryItem } from '~/core/api/media/mediaLibrary';
import { useFeature } from '~/core/net/features/featureHooks';
import { usePageNow } from '~/core/net/pageServer';
import { shownServer } from '~/core/net/routing/serviceServers';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { useLibraryActions, useMediaPage } from '~/media/page/mediaContext';
import { kindLabels, type LibraryKind } from '~/media/page/tabNames';
import { useTabServer } from '~/media/page/tabServer';
import { useMediaDownloads, useMediaRefresh } from '~/media/player/MusicPlayer';
import { AddLinkForm } from '~/media/ui/AddLinkForm';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';
import { Tip } from '~/shell/tips/Tip';
import { useTip } from '~/shell/tips/useTip';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import { GroupedRows, PlainRows } from './LibraryRows';
import { LibraryTools } from './LibraryTools';
import { groupRows, listGenres } from './model/groups';
import { LibraryModel, type LibraryView } from './model/LibraryModel';
import { availableLists, isKeptList, librarySubViews, listChoice, subViewLabel } from './model/libraryLists';
import type { LibraryRow, PlayerFile } from './model/libraryRow';
import { GenresView, PeopleView } from './PeopleView';
import { RecentRow, type RowSetting } from './RecentRow';
import { SavedItems } from './SavedItems';
import { SavedSheets } from './SavedSheets';
import { type People, usePeople } from './usePeople';
import { libraryChanges } from './useRecentMedia';
import { useShownRows } from './useShownRows';
import './library.css';

/**
 * The imports sit inside functions, so the catalogue's modules are not fetched merely because this
 * one is loaded.
 */
const LazyDiscoverList = lazyPart(async () => (await import('./catalog/DiscoverList')).DiscoverList);
const LazyMusicSearch = lazyPart(async () => (await import('./catalog/MusicSearch')).MusicSearch);
const LazyPodcastBrowse = lazyPart(async () => (await import('./catalog/PodcastBrowse')).PodcastBrowse);

/** Names the list, and switches between all its rows, their people and their genres. */
function LibraryHead({ model, view }: { model: LibraryModel; view: LibraryView }) {
  const t = useTranslate();
  const { kind } = model;
  // The recent list has a label of its own here, and the others take theirs from `listChoice`. The
  // heading uses it last: a search comes first, then a catalogue list.
  const ownLabel = view.list === 'recent' ? 'media.recent' : listChoice(kind, view.list).label;
  const searchLabel = kind === 'music' ? 'media.musicSearchKey' : 'media.podcastSearchKey';
  return (
    <header className="library-head">
      <h2>{t(view.searching ? searchLabel : (view.catalog?.list.label ?? ownLabel))}</h2>
      <fieldset aria-label={t(kindLabels[kind])}>
        {librarySubViews[kind].map((subView) => (
          <button
            key={subView}
            type="button"
            aria-pressed={subView === view.subView}
            onClick={() => model.chooseSubView(subView)}
          >
            {t(subViewLabel(kind, subView))}
          </button>
        ))}
      </fieldset>
    </header>
  );
}

/** Music or podcasts beyond the user's own: the chosen list of their catalogue, or else a search of it. */
function CatalogView({ model, view }: { model: LibraryModel; view: LibraryView }) {
  // `List` has already removed the catalogue from the view during a search and renders this for a
  // search or a catalogue, so a missing `catalog` here means a search.
  const { query, hidePlayed, catalog } = view;
  if (model.kind === 'podcast') {
    if (!catalog) return <LazyPodcastBrowse key="search" list="search" q={query} />;
    const { list, genre } = catalog;
    // Keyed by list, so going from one list to another, or from the search to a list, starts with
    // fresh state.
    return <LazyPodcastBrowse key={list.id} list={list.id} q={query} genre={genre} onOffer={model.takeCatalogOffer} />;
  }
  if (!catalog) return <LazyMusicSearch q={query} />;
  return (
    <LazyDiscoverList
      list={catalog.list.id}
      genre={catalog.genre}
      playlist={catalog.playlist}
      hidePlayed={hidePlayed}
      query={query}
      onPlaylist={model.choosePlaylist}
      onOffer={model.takeCatalogOffer}
    />
  );
}

/**
 * What `OwnRows` needs once the rows have arrived. `rows` may be empty but not undefined, because
 * `List` shows the loading state until then.
 */
interface OwnRowsProps {
  model: LibraryModel;
  view: LibraryView;
  rows: LibraryItem[];
  people: People;
  setting: RowSetting;
}

/** What the user played or keeps: by genre, by person, in groups or as a plain list. */
function OwnRows({ model, view, rows, people, setting }: OwnRowsProps) {
  const t = useTranslate();
  const { kind, list, groupedBy, player, now, onChannel } = setting;
  const server = useTabServer(kind);
  // Trimmed, so a query of spaces counts as none, both for the empty text and for shortening the
  // list.
  const query = view.query.trim();
  const renderRow = (row: LibraryRow) => <RecentRow row={row} setting={setting} />;
  // The genre and people views get the same clock, opener and row renderer, so a row looks and
  // acts alike in both.
  const shared = { now, onOpen: model.open, renderRow };

  // This comes before the choice of sub-view, so an empty list gives the same message in each of
  // them. The query goes along as `typed`, since it may be the reason that nothing is left.
  if (rows.length === 0) {
    const empty = (
      <>
        {t(listChoice(kind, list).empty)}
        {server && <small>{t('media.libraryOn', { server })}</small>}
      </>
    );
    return <LoadState empty={empty} typed={query} />;
  }
  if (view.subView === 'genres') {
    return <GenresView genres={listGenres(rows, view.sort)} opened={view.opened} {...shared} />;
  }
  if (view.subView === 'people') {
    return <PeopleView kind={kind} people={people} query={query} onChannel={onChannel} {...shared} />;
  }
  // The list is shortened only inside the player and without a query. Someone who typed there gets
  // the full result at once.
  if (!groupedBy) return <PlainRows rows={rows} renderRow={renderRow} short={player !== undefined && !query} />;
  // Folding is kept in the model, not in the rows, so it outlives a remount of them. Only artist
  // groups get `onChannel`, because the names of other groups are not channels to open.
  return (
    <GroupedRows
      groups={groupRows(rows, kind, groupedBy)}
      folded={view.folded}
      onFold={model.toggleFold}
      renderRow={renderRow}
      onChannel={groupedBy === 'artist' ? onChannel : undefined}
    />
  );
}

interface LibraryListProps {
  kind: LibraryKind;
  /** The query that the search across all media handed over. */
  seedQuery?: string;
  /** What plays. It is given when the list stands inside the player, where it is shorter and plainer. */
  player?: PlayerFile;
}

/**
 * Does the work of `LibraryList`, which keys it by kind. That key matters: the model and the saved
 * items are made once per mount and would otherwise stay with the old kind.
 */
function List({ kind, seedQuery, player }: LibraryListProps) {
  const t = useTranslate();
  const inPlayer = player !== undefined;
  const refreshPlayer = useMediaRefresh();
  const { typed } = useMediaPage();
  // The initialiser runs at mount, so a later `seedQuery` or a change of `inPlayer` does not reach
  // this model.
  const [model] = useState(() => new LibraryModel(kind, { seedQuery, inPlayer, typed }));
  const begin = useLateFailure();
  // Also made once, so its callbacks must not rely on values from a later render. They go through
  // the model, which stays the same object.
  const [saved] = useState(
    () =>
      new SavedItems({
        chooseLater: model.chooseLater,
        reloadList: model.reload,
        // The list is read from the store when the change is made, not when this was created. The
        // change is filed under kind and list: for the recent music list the key is `music
        // recent`.
        changeList: (change, send, list = model.state.get().list) =>
          libraryChanges.make(`${kind} ${list}`, shownServer('/music'), change, send),
        refreshPlayer,
        begin: (tried) => begin(tried).failed,
      }),
  );
  const note = useStore(saved.note);
  const chosen = useStore(model.state);
  const hasSung = useFeature('music_sung', useServiceServer('/music'));
  // The view is what may be shown now, while the model keeps what was chosen. If `sung` is chosen
  // but the server lacks the feature, `recent` shows, and `sung` returns when the feature does.
  // Children should read the view, or they could show a list that is not on offer.
  const view: LibraryView = {
    ...chosen,
    list: chosen.list === 'sung' && !hasSung ? 'recent' : chosen.list,
    // A search is of the whole catalogue. Its list comes back when that ends.
    catalog: chosen.searching ? undefined : chosen.catalog,
  };
  const { list, subView, grouping } = view;

  // Undefined rows mean that nothing can be shown yet, and an empty array means an answer without
  // items. The rest of the result describes the loading.
  const { rows, ...load } = useShownRows(model, view);
  // Rows are handed over only in the people sub-view, so the other sub-views pass undefined.
  const people = usePeople(kind, subView === 'people' ? rows : undefined, view.opened);
  const inCatalog = view.searching || view.catalog !== undefined;
  // False for an empty list as well as for one still loading, so neither the tip nor the hint
  // about links appears without rows to try them on.
  const showsRows = !inCatalog && Boolean(rows?.length);
  const [showsTip, closeTip, retireTip] = useTip('mivora.mediaInfoTip', 3, showsRows && !inPlayer);

  const actions = useLibraryActions();
  const downloads = useMediaDownloads();
  const now = usePageNow(60);
  // Opening an item's details while the tip shows retires it, just as its own "never" choice does.
  const onAbout: RowSetting['onAbout'] = (item) => {
    if (showsTip) retireTip();
    actions.onAbout(item);
  };
  const groupedBy = grouping.field;
  // `onAbout` has to follow the spread, or the plain action would replace the wrapper that retires
  // the tip.
  const setting: RowSetting = { ...actions, onAbout, kind, list, groupedBy, player, downloads, now, saved };

  // Of the catalogue, the own rows and the loading state, exactly one is drawn. Rows that arrive
  // while a catalogue is open stay hidden, and an empty array goes to `OwnRows`, which explains
  // the emptiness.
  return (
    <div className="library-list">
      {!inPlayer && <LibraryHead model={model} view={view} />}
      {!inPlayer && kind === 'podcast' && (
        <AddLinkForm
          draftKey="(podcast link)"
          label={t('media.podAddLabel')}
          placeholder={t('media.podAddPlaceholder')}
          onAdd={(url) => saved.add(url)}
        />
      )}
      {note && <Note failed={note.failed}>{note.text}</Note>}
      {showsTip && (
        <Tip name="media-info-tip" onClose={closeTip} onNever={retireTip}>
          {t('media.infoTip')}
        </Tip>
      )}
      <LibraryTools
        model={model}
        view={view}
        lists={availableLists(kind, view.offeredLists, hasSung)}
        placePath={people.placePath}
        offersPlaces={subView === 'people' && !people.open}
      />
      {inCatalog && <CatalogView model={model} view={view} />}
      {!inCatalog && rows && <OwnRows model={model} view={view} rows={rows} people={people} setting={setting} />}
      {!inCatalog && !rows && <LoadState of={{ ...load, data: undefined }} />}
      {showsRows && isKeptList(list) && <p className="hint">{t('media.linkHoldHint')}</p>}
      <SavedSheets saved={saved} list={list} />
    </div>
  );
}

/** The user's music, books or podcasts, with the ways to find more. It starts afresh for another kind. */
export const LibraryList = (props: LibraryListProps) => <List key={props.kind} {...props} />;
