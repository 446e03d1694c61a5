import * as v from 'valibot';
import type { AudioOutput } from '~/core/api/speech/audioOutputs';
import { flag, type Id, text } from '~/lib/data/fields';
import { readTab, writeTab } from '~/lib/storage';
import { createStore, type Store } from '~/lib/store';
import type { ChannelRef } from '~/media/player/mediaNames';
import type { AboutItem } from '~/media/sheets/about/aboutItem';
import { readChoiceText, readMediaChoice, writeMediaChoice } from '~/media/ui/mediaChoice';
import {
  isLibraryKind,
  listOfKind,
  type MediaTab,
  mediaTabOf,
  type SearchKind,
  type TabTarget,
  type WatchKind,
  watchKinds,
} from './tabNames';
import type { Typing } from './typing';

const tabKey = 'mivora.media.kind';
const watchKindKey = 'mivora.media.watchKind';
const musicForKey = 'mivora.media.musicFor';
/** The box of the search across all media. */
export const searchAllBox = 'all media';

/** The page's sheets, of which one is open at a time. */
type MediaSheet =
  | { name: 'search' }
  | { name: 'output'; output: AudioOutput }
  | { name: 'channel'; who: ChannelRef }
  | { name: 'about'; item: AboutItem; onClose?: (acted: boolean) => void };

/** The query with which a list is opened from elsewhere. `n` differs each time, so that the list starts afresh. */
interface ListSeed {
  q: string;
  n: number;
}

interface PageState {
  /** The chosen tab. The Now tab shows in its place while the server lacks it. */
  tab: MediaTab;
  watchKind: WatchKind;
  /** What the list that shows was opened with. Once another one shows, it is forgotten. */
  seed?: ListSeed;
  sheet?: MediaSheet;
  /** The practice whose About sheet the practice tab is to open. */
  practiceAboutId?: Id;
  /** The reply during which the user chose to see the music. */
  musicFor: string;
}

const arrival = v.fallback(v.object({ tab: text, list: text, reply: flag, song: flag }), {
  tab: '',
  list: '',
  reply: false,
  song: false,
});

/** What a navigation asks of the page: a tab, a list of that tab, and the reply or the song on the Now tab. */
export const parseArrival = (navigationState: unknown) => v.parse(arrival, navigationState);

/** The page before its things came from another server. */
interface Before {
  page: MediaPageModel;
  typing?: Typing;
}

/** Which tab and which sheet the media page shows, and what the user has typed there. */
export class MediaPageModel {
  readonly state = createStore<PageState>({
    tab: 'now',
    watchKind: readMediaChoice(watchKindKey, watchKinds, 'movie'),
    musicFor: readTab(musicForKey),
  });

  /** The texts in the boxes of the list that shows, by box. */
  readonly typed: Store<Readonly<Record<string, string>>> = createStore({});
  /** Where the user goes on typing, as soon as that box is there. */
  typing?: Typing;
  private seeds = 0;

  /** It goes on from a page whose things came from another server. */
  readonly goesOn: boolean;

  constructor(navigationState?: unknown, before?: Before) {
    this.goesOn = before !== undefined;
    if (before) {
      const { state, typed, seeds } = before.page;
      const { sheet, practiceAboutId: _, ...shown } = state.get();
      // What was open of another server's things is closed. The search is for all.
      this.state.set({ ...shown, sheet: sheet?.name === 'search' ? sheet : undefined });
      this.typed = typed;
      this.typing = before.typing;
      this.seeds = seeds;
      return;
    }
    const stored = mediaTabOf(readChoiceText(tabKey));
    if (stored) this.show(stored);
    this.arrive(navigationState);
  }

  /** Follows a navigation to the page. */
  arrive(navigationState: unknown): void {
    const { tab, list, reply } = parseArrival(navigationState);
    const target = mediaTabOf(tab);
    if (target && list && isLibraryKind(target.tab)) writeMediaChoice(`mivora.media.list.${target.tab}`, list);
    // What it leads to may be new in a list that shows already.
    if (target) this.show(target, target.tab === 'now' ? undefined : this.newSeed());
    if (reply) this.chooseMusicFor('');
  }

  /** Something has the focus: that box, or what the user has gone on to. */
  endTyping(): Typing | undefined {
    const { typing } = this;
    this.typing = undefined;
    return typing;
  }

  readonly showTab = (tab: MediaTab) => this.show({ tab });
  readonly showNow = () => this.showTab('now');
  readonly showWatchKind = (watchKind: WatchKind) => this.show({ tab: 'watch', watchKind });

  /** Leaves the search for the list of a kind, which starts with the query. */
  readonly seeAll = (kind: SearchKind, q: string) => {
    this.closeSheet();
    this.show(listOfKind(kind), this.newSeed(q));
  };

  readonly openSheet = (sheet: MediaSheet) => {
    if (sheet.name === 'search') this.typed.set((all) => ({ ...all, [searchAllBox]: '' }));
    this.change({ sheet });
  };
  readonly closeSheet = () => this.change({ sheet: undefined });

  /** `onClose` learns whether the user took one of the sheet's actions. */
  readonly openAbout = (item: AboutItem, onClose?: (acted: boolean) => void) =>
    this.openSheet({ name: 'about', item, onClose });

  /** Shows the practice tab with a practice's About sheet open. */
  readonly openPracticeAbout = (practiceAboutId: Id) => {
    this.change({ practiceAboutId });
    this.showTab('practice');
  };

  /** That sheet has closed. A user who only looked returns to the player. */
  readonly endPracticeAbout = (acted: boolean) => {
    this.change({ practiceAboutId: undefined });
    if (!acted) this.showNow();
  };

  /** Shows the music in place of one reply's card; an empty key brings the card back. */
  readonly chooseMusicFor = (musicFor: string) => {
    writeTab(musicForKey, musicFor);
    this.change({ musicFor });
  };

  private newSeed(q = ''): ListSeed {
    this.seeds += 1;
    return { q, n: this.seeds };
  }

  private show(target: TabTarget, seed?: ListSeed): void {
    const shown = this.state.get();
    const { tab, watchKind = shown.watchKind } = target;
    writeMediaChoice(tabKey, tab);
    if (target.watchKind) writeMediaChoice(watchKindKey, watchKind);
    const isSameList = tab === shown.tab && watchKind === shown.watchKind;
    if (seed || !isSameList) this.typed.set({});
    this.change({ tab, watchKind, seed: seed ?? (isSameList ? shown.seed : undefined) });
  }

  private change(fields: Partial<PageState>): void {
    this.state.set((state) => ({ ...state, ...fields }));
  }
}
