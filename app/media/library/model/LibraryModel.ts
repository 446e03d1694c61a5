import { toggled } from '~/lib/data/lists';
import { sameJson } from '~/lib/data/records';
import { createStore, type Store } from '~/lib/store';
import type { LibraryKind } from '~/media/page/tabNames';
import { readChoiceText, readMediaChoice, writeMediaChoice } from '~/media/ui/mediaChoice';
import {
  type CatalogList,
  catalogLists,
  type Grouping,
  type LibrarySort,
  libraryLists,
  librarySubViews,
  libraryViews,
  type SubView,
} from './libraryLists';

const sortKey = 'mivora.media.sort';
const hidePlayedKey = 'mivora.media.discover.hidePlayed';

/** Stored for no genre: an empty text would let another window's choice through. */
const anyGenre = 'any';

/** What a catalogue offers for the filter menu. Without `lists` it has all of them. */
export interface CatalogOffer {
  lists: string[];
  genres: { id: string; name: string }[];
}

interface ShownCatalog {
  list: CatalogList;
  genre?: string;
  /** The playlist that is open in place of the list. */
  playlist?: string;
}

export interface LibraryView {
  list: string;
  /** The lists that the server keeps, once it has said so. */
  offeredLists?: string[];
  grouping: Grouping;
  subView: SubView;
  sort: LibrarySort;
  query: string;
  /** The keys of the folded groups. */
  folded: string[];
  /** The key of the person or genre that is open in its sub-view. */
  opened?: string;
  /** The query searches the catalogue, not the user's own rows. */
  searching: boolean;
  /** A catalogue's list that shows in place of the user's own rows. */
  catalog?: ShownCatalog;
  catalogOffer: CatalogOffer;
  hidePlayed: boolean;
  /** Counts the changes after which the list must load again. */
  reloads: number;
}

/** What the user looks at or for. */
const placeIn = ({ list, catalog, subView, opened, searching, query }: LibraryView) => [
  list,
  catalog,
  subView,
  opened,
  searching,
  query,
];

/** What was typed, by box. It outlives the list when that comes from another server. */
type Typed = Readonly<Record<string, string>>;

/**
 * What one library list shows. Lasting choices are stored as they are made. Inside the player it always begins with what
 * was played last, and a choice lasts as long as the list.
 */
export class LibraryModel {
  readonly state: Store<LibraryView>;
  private readonly typed: Store<Typed>;
  private readonly inPlayer: boolean;

  constructor(
    readonly kind: LibraryKind,
    { seedQuery = '', inPlayer = false, typed = createStore<Typed>({}) } = {},
  ) {
    this.typed = typed;
    this.inPlayer = inPlayer;
    const { [`${kind} find`]: query = seedQuery, [`${kind} search`]: search = kind !== 'book' && seedQuery } =
      typed.get();
    const catalogs = catalogLists[kind];
    const lists = [...libraryLists[kind], ...catalogs].map(({ id }) => id);
    const shown = this.stored(`mivora.media.list.${kind}`, lists, 'recent');
    const catalog = catalogs.find(({ id }) => id === shown);
    const storedGenre = readChoiceText(`mivora.media.genre.${kind}`) || anyGenre;
    const groupings = libraryViews[kind];
    const grouping = this.stored(
      `mivora.media.view.${kind}`,
      groupings.map(({ id }) => id),
      groupings[0].id,
    );
    this.state = createStore<LibraryView>({
      list: seedQuery && kind === 'book' ? 'all' : catalog ? 'recent' : shown,
      catalog: catalog && { list: catalog, genre: storedGenre === anyGenre ? undefined : storedGenre },
      grouping: groupings.find(({ id }) => id === grouping) ?? groupings[0],
      subView: this.stored(`mivora.media.sub.${kind}`, librarySubViews[kind], 'all'),
      sort: this.stored(sortKey, ['usual', 'az'], 'usual'),
      query,
      folded: [],
      searching: Boolean(search),
      catalogOffer: { lists: [], genres: [] },
      hidePlayed: readMediaChoice(hidePlayedKey, ['1', '0'], '1') === '1',
      reloads: 0,
    });
  }

  readonly setQuery = (query: string) => this.search({ query });

  readonly chooseList = (list: string) => {
    this.store(`mivora.media.list.${this.kind}`, list);
    this.change({ list, catalog: undefined, folded: [] });
    this.endSearch();
  };

  /** Returns a function that chooses a list, unless the user has gone on to another list or search by then. */
  readonly chooseLater = (list: string) => {
    const before = placeIn(this.state.get());
    return () => void (sameJson(placeIn(this.state.get()), before) && this.chooseList(list));
  };

  /** A server that lacks the list it was asked for answers another. That one shows, but is not stored. */
  takeAnswer(asked: string, answered: string, offeredLists: string[]): void {
    this.change(asked === answered ? { offeredLists } : { offeredLists, list: answered, folded: [] });
  }

  /** Loads the list again. */
  readonly reload = () => this.change({ reloads: this.state.get().reloads + 1 });

  /** Without an argument, returns to the plain list. */
  readonly chooseGrouping = (grouping = libraryViews[this.kind][0]) => {
    this.store(`mivora.media.view.${this.kind}`, grouping.id);
    this.change({ grouping, folded: [] });
  };

  readonly toggleFold = (group: string) => this.change({ folded: toggled(this.state.get().folded, group) });

  readonly chooseSubView = (subView: SubView) => {
    this.store(`mivora.media.sub.${this.kind}`, subView);
    this.change({ subView, opened: undefined });
  };

  readonly open = (opened: string | undefined) => this.change({ opened });

  readonly chooseSort = (sort: LibrarySort) => {
    this.store(sortKey, sort);
    this.change({ sort });
  };

  readonly toggleSearch = () => this.search({ searching: !this.state.get().searching });

  readonly chooseCatalog = (list: CatalogList) => this.showCatalog({ list });
  readonly chooseGenre = (genre: string | undefined) => this.changeCatalog({ genre });
  readonly choosePlaylist = (playlist: string | undefined) => this.changeCatalog({ playlist });
  readonly takeCatalogOffer = (catalogOffer: CatalogOffer) => this.change({ catalogOffer });

  readonly toggleHidePlayed = () => {
    const hidePlayed = !this.state.get().hidePlayed;
    writeMediaChoice(hidePlayedKey, hidePlayed ? '1' : '0');
    this.change({ hidePlayed });
  };

  private stored<T extends string>(key: string, allowed: readonly T[], fallback: T): T {
    return this.inPlayer ? fallback : readMediaChoice(key, allowed, fallback);
  }

  private store(key: string, value: string): void {
    if (!this.inPlayer) writeMediaChoice(key, value);
  }

  /** The words of a search are no filter for the list that is chosen instead. */
  private endSearch(): void {
    if (this.state.get().searching) this.search({ searching: false, query: '' });
  }

  private search(fields: Partial<Pick<LibraryView, 'query' | 'searching'>>): void {
    this.change(fields);
    const { query, searching } = this.state.get();
    const { kind } = this;
    this.typed.set((all) => ({ ...all, [`${kind} find`]: query, [`${kind} search`]: searching ? '1' : '' }));
  }

  private changeCatalog(fields: { genre?: string; playlist?: string }): void {
    const { catalog } = this.state.get();
    if (catalog) this.showCatalog({ ...catalog, ...fields });
  }

  private showCatalog(catalog: ShownCatalog): void {
    this.store(`mivora.media.list.${this.kind}`, catalog.list.id);
    this.store(`mivora.media.genre.${this.kind}`, catalog.genre ?? anyGenre);
    this.change({ catalog });
    this.endSearch();
  }

  private change(fields: Partial<LibraryView>): void {
    this.state.set((view) => ({ ...view, ...fields }));
  }
}
