import type { OpenInEntry } from '~/core/api/media/watchTitles';
import { openLink } from '~/core/native/links';
import { canWatchInPracticePlayer, hasPracticePlayer, practicePlayer } from '~/core/native/sites/practicePlayer';
import { startStremioWatch } from '~/core/native/sites/stremioWatch';
import { isWebAddress } from '~/core/native/webAddress';
import type { Id } from '~/lib/data/fields';
import { createStore, useStore } from '~/lib/store';
import { practiceSiteLabel } from './practiceSites';

/** The page of another site that is open now: a practice, or a movie or show. */
export interface PracticePage {
  id: Id;
  kind?: 'watch';
  title: string;
  /** For a show, the episode's line. */
  teacher?: string;
  site: string;
  page: string;
  /** A small player that is framed inside the app. Without it, the page is in the phone's player. */
  widget?: string;
  poster?: string;
  /** "loading", "playing", or "nomedia" where the phone finds nothing to steer. Anything else is paused. */
  state: string;
  /** In seconds. The duration is 0 until the phone has reported one. */
  position: number;
  duration: number;
  /** The phone's player is in front. */
  shown: boolean;
  /** The phone has paused the page for a spoken reply. */
  ducked: boolean;
}

type Track = Pick<PracticePage, 'id' | 'page' | 'title' | 'teacher'>;

interface WatchedTitle {
  id: string;
  title: string;
  sub?: string;
  poster?: string;
}

const atStart = { state: 'loading', position: 0, duration: 0, shown: false, ducked: false };

interface Deps {
  player: Pick<typeof practicePlayer, 'open' | 'watch' | 'close' | 'onState'>;
  hasPlayer: () => boolean;
  canWatch: () => boolean;
  openLink: typeof openLink;
  startStremioWatch: typeof startStremioWatch;
}

/** Holds the one open page, and mirrors what the phone's player reports about it. */
export class PracticePageStore {
  readonly page = createStore<PracticePage | undefined>(undefined);
  private listening = false;

  constructor(private readonly deps: Deps) {}

  /** Resolves to true when the phone's player has opened the page, and to false when it went to a browser tab. */
  readonly openPracticePage = async (track: Track): Promise<boolean> => {
    if (!this.deps.hasPlayer() || !isWebAddress(track.page)) {
      this.deps.openLink(track.page);
      return false;
    }
    await this.openNative({ ...track, ...atStart, site: practiceSiteLabel(track.page) }, () =>
      this.deps.player.open(track.page, track.title),
    );
    return true;
  };

  readonly showPracticeWidget = (track: Track & { widget: string }): void => {
    this.closePracticePage();
    this.page.set({ ...track, ...atStart, state: 'paused', site: practiceSiteLabel(track.page || track.widget) });
  };

  /** Opens a movie or show in the phone's player where the option asks for that, and otherwise follows its link. */
  readonly openWatchPage = async (option: OpenInEntry, { id, title, sub = '', poster = '' }: WatchedTitle) => {
    const { page, label: site } = option;
    const followLink = () => this.deps.openLink(option.url, option.fallback);
    if (option.id === 'stremio') this.deps.startStremioWatch(id, title, sub);
    if (option.mode !== 'page' || !isWebAddress(page) || !this.deps.canWatch()) return followLink();
    const opened: PracticePage = {
      ...atStart,
      id,
      kind: 'watch',
      title,
      teacher: sub,
      poster,
      site,
      page,
      shown: true,
    };
    await this.openNative(opened, () => this.deps.player.watch(page, title, sub, poster)).catch(followLink);
  };

  readonly closePracticePage = (): void => {
    const open = this.page.get();
    this.page.set(undefined);
    if (open && !open.widget) this.deps.player.close().catch(() => {});
  };

  private async openNative(opened: PracticePage, open: () => Promise<unknown>): Promise<void> {
    this.listen();
    this.page.set(opened);
    try {
      await open();
    } catch (failure) {
      this.page.set((now) => (now?.page === opened.page && !now.widget ? undefined : now));
      throw failure;
    }
  }

  private listen(): void {
    if (this.listening) return;
    this.listening = true;
    this.deps.player.onState((report) =>
      this.page.set((now) => {
        // The page that a widget has replaced reports its own closing afterwards.
        if (!now || now.widget) return now;
        if (report.state === 'closed') return undefined;
        return { ...now, ...Object.fromEntries(Object.entries(report).filter(([, value]) => value !== undefined)) };
      }),
    );
  }
}

const store = new PracticePageStore({
  player: practicePlayer,
  hasPlayer: hasPracticePlayer,
  canWatch: canWatchInPracticePlayer,
  openLink,
  startStremioWatch,
});

export const { openPracticePage, showPracticeWidget, openWatchPage, closePracticePage } = store;

export const usePracticePage = () => useStore(store.page);
