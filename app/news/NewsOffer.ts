import type { NewsEntry } from '~/core/api/server/news';
import { createStore, type Store } from '~/lib/store';
import type { Clock } from '~/lib/time';
import { canShowNews, isWelcomeDue, markNewsSeen, type NewsPlace, setWelcomeOwed } from './startNews';

const askMs = 4_000;
const postMs = 30_000;
const entriesWithWelcome = 5;

export interface NewsOfferDeps {
  clock: Clock;
  entries: readonly NewsEntry[];
  unseenIds: Store<readonly string[]>;
  /** The address of the server that gets the offer. */
  currentServer(): string;
  fetchNews(options: { server: string }): Promise<{ enabled: boolean; relay: boolean }>;
  openNewsThread(
    entries: readonly NewsEntry[],
    intro: boolean,
    server: string,
  ): Promise<{ session: string; title: string }>;
  setThreadsHeld(held: boolean): void;
  raiseNotice(session: string, title: string): void;
  setNewsRelay(server: string, session: string): void;
}

interface Attempt {
  posted: boolean;
  cancelTimer(): void;
}

/**
 * Offers the welcome or the unseen notes to the server, which makes a conversation of them, and falls back to a sheet.
 * The threads are held until one of the two has told the user.
 */
export class NewsOffer {
  /** What the sheet shows; null while there is no sheet. */
  readonly sheet = createStore<{ welcome: boolean; news: readonly NewsEntry[] } | null>(null);
  private phase: 'asking' | 'thread' | 'sheet' = 'asking';
  private welcome = false;
  private place: NewsPlace | undefined;
  /** The offer under way. The answers to any other are ignored. */
  private attempt: Attempt | undefined;

  constructor(private readonly deps: NewsOfferDeps) {}

  /** Call it at every change of the route or the pairing. */
  update(place: NewsPlace): void {
    this.place = place;
    this.refresh();
  }

  /** The gate has gone away. */
  stop(): void {
    this.place = undefined;
    this.refresh();
    this.deps.setThreadsHeld(false);
  }

  readonly closeSheet = () => this.finish(this.welcome);

  private unseen(): NewsEntry[] {
    const ids = this.deps.unseenIds.get();
    return this.deps.entries.filter(({ id }) => ids.includes(id));
  }

  private refresh(): void {
    const { place, deps } = this;
    if (place && this.phase !== 'thread' && isWelcomeDue(place)) this.welcome = true;
    const unseen = this.unseen();
    const pending = place !== undefined && canShowNews(place) && (this.welcome || unseen.length > 0);

    if (pending) deps.setThreadsHeld(true);
    if (pending && this.phase === 'asking' && !this.attempt) void this.offer();
    // Notes that were posted may have made a conversation already, so that offer runs to its end.
    if (!pending && !this.attempt?.posted) this.endAttempt();

    const news = this.welcome ? deps.entries : unseen;
    this.sheet.set(pending && this.phase === 'sheet' ? { welcome: this.welcome, news } : null);
  }

  private async offer(): Promise<void> {
    const { deps } = this;
    const fail = () => {
      if (this.attempt !== attempt) return;
      this.endAttempt();
      this.phase = 'sheet';
      this.refresh();
    };
    const attempt: Attempt = { posted: false, cancelTimer: deps.clock.after(askMs, fail) };
    this.attempt = attempt;

    const server = deps.currentServer();
    const settings = await deps.fetchNews({ server }).catch(() => null);
    if (this.attempt !== attempt) return;
    if (!settings?.enabled) return fail();

    attempt.cancelTimer();
    attempt.cancelTimer = deps.clock.after(postMs, fail);
    attempt.posted = true;
    const intro = this.welcome;
    const entries = intro ? deps.entries.slice(0, entriesWithWelcome) : this.unseen();
    const thread = await deps.openNewsThread(entries, intro, server).catch(() => null);
    if (this.attempt !== attempt) return;
    if (!thread?.session) return fail();

    this.endAttempt();
    this.phase = 'thread';
    this.finish(intro);
    deps.raiseNotice(thread.session, thread.title);
    if (settings.relay) deps.setNewsRelay(server, thread.session);
  }

  private endAttempt(): void {
    this.attempt?.cancelTimer();
    this.attempt = undefined;
  }

  private finish(welcomed: boolean): void {
    if (welcomed) setWelcomeOwed(false);
    markNewsSeen(this.deps.entries.map(({ id }) => id));
    this.welcome = false;
    this.deps.unseenIds.set([]);
    this.deps.setThreadsHeld(false);
    this.refresh();
  }
}
