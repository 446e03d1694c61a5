import { isAgentReplyItem, isOwnSendItem, type TimelineItem, timelineKey } from '~/conversation/timeline/timeline';
import { createStore } from '~/lib/store';

const openingMs = 1_500;
/** A new message is counted for at least this long, even if it is already visible. */
const freshMs = 400;

/**
 * Counts the messages that arrived below the user's position. It leaves out those present when the thread opens, the
 * user's own, and the replies to them while the user waits at the bottom.
 */
export class NewMessagesCounter {
  /** How many rows are new to the user. */
  readonly news = createStore(0);
  /** The view is at the bottom. */
  private atFoot = true;
  private items: TimelineItem[] = [];
  private seen: Set<string> | undefined;
  private bornAt = 0;
  /** When the count last rose from 0. */
  private newsAt = 0;
  private answering = false;
  private gotAnswer = false;
  private readonly answers = new Set<string>();

  /** The user has sent something: the replies to it are expected, not new. */
  awaitAnswer(): void {
    this.answering = true;
    this.gotAnswer = false;
  }

  /** The agent's turn is over. Once its reply has arrived, later ones count as new again. */
  endAnswer(): void {
    if (this.gotAnswer) this.answering = false;
  }

  /** Call when the rows or the scroll position have changed. */
  follow(items: TimelineItem[], atFoot: boolean, now: number): void {
    this.items = items;
    this.atFoot = atFoot;
    if (!this.news.get()) this.newsAt = now;
    this.news.set(this.count(items, now));
  }

  /** The view leaves the bottom. Of the awaited replies, those in sight won't count as new. */
  leaveFoot(isInSight: (item: TimelineItem) => boolean): void {
    for (const item of this.unseen(this.items).filter(isInSight)) this.seen?.add(timelineKey(item));
  }

  /** Stops counting the new rows that the user has scrolled into view. */
  read(isInSight: (item: TimelineItem) => boolean, now: number): void {
    if (!this.news.get() || now - this.newsAt < freshMs) return;
    const seen = this.unseen(this.items).filter(isInSight);
    for (const item of seen) this.seen?.add(timelineKey(item));
    if (seen.length) this.news.set(this.count(this.items, now));
  }

  /** Whether a row is among the counted ones. */
  isNew(item: TimelineItem | undefined): boolean {
    if (!item || !this.news.get()) return false;
    return this.unseen(this.items).some((other) => timelineKey(other) === timelineKey(item));
  }

  /** Marks a row and all before it as seen. */
  see(item: TimelineItem): void {
    this.seen?.add(timelineKey(item));
  }

  /** Marks all rows as seen. */
  seeAll(): void {
    this.markSeen(this.items);
    this.news.set(0);
  }

  private count(items: TimelineItem[], now: number): number {
    if (!items.length && !this.seen) return 0;
    if (!this.seen) this.bornAt = now;
    this.seen ??= new Set();
    if (now - this.bornAt < openingMs) this.markSeen(items);
    this.collectAnswers(items);
    if (this.atFoot) this.markSeen(items);
    return this.unseen(items).filter((item) => !isOwnSendItem(item) && !this.isAwaited(item)).length;
  }

  private isAwaited = (item: TimelineItem) => this.atFoot && this.answers.has(timelineKey(item));

  private unseen(items: TimelineItem[]): TimelineItem[] {
    return items.slice(items.findLastIndex((item) => this.seen?.has(timelineKey(item))) + 1);
  }

  private collectAnswers(items: TimelineItem[]): void {
    if (this.answering) {
      for (const item of this.unseen(items)) {
        if (isOwnSendItem(item)) continue;
        if (!isAgentReplyItem(item)) {
          this.answering = false;
          break;
        }
        this.answers.add(timelineKey(item));
        this.gotAnswer = true;
      }
    }
    if (this.answering || !this.answers.size) return;
    if (this.atFoot) for (const key of this.answers) this.seen?.add(key);
    this.answers.clear();
  }

  /** Skips the replies of a running turn, which `collectAnswers` handles when it ends. */
  private markSeen(items: TimelineItem[]): void {
    for (const item of this.unseen(items)) {
      const key = timelineKey(item);
      if (!this.answers.has(key)) this.seen?.add(key);
    }
  }
}
