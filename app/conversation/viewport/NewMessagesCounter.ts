import { isAgentReplyItem, isOwnSendItem, type TimelineItem, timelineKey } from '~/conversation/timeline/timeline';
import { createStore } from '~/lib/store';

const openingMs = 1_500;
/** News that has just come is told, also when it stands in sight already. */
const freshMs = 400;

/**
 * Counts what has arrived below the reader. What stands when the thread opens is no news, nor are the user's own words,
 * nor the answer to them while the reader waits for it at the foot.
 */
export class NewMessagesCounter {
  /** How many rows are new to the reader. */
  readonly news = createStore(0);
  /** The reader is at the foot of the conversation. */
  private atFoot = true;
  private items: TimelineItem[] = [];
  private seen: Set<string> | undefined;
  private bornAt = 0;
  /** Since when there is news. */
  private newsAt = 0;
  private answering = false;
  private gotAnswer = false;
  private readonly answers = new Set<string>();

  /** The user has sent something: the replies to it belong to them. */
  awaitAnswer(): void {
    this.answering = true;
    this.gotAnswer = false;
  }

  /** The agent's turn is over; once its answer was here, the next reply is news again. */
  endAnswer(): void {
    if (this.gotAnswer) this.answering = false;
  }

  /** The rows or the reader's place have changed. */
  follow(items: TimelineItem[], atFoot: boolean, now: number): void {
    this.items = items;
    this.atFoot = atFoot;
    if (!this.news.get()) this.newsAt = now;
    this.news.set(this.count(items, now));
  }

  /** The reader has scrolled through some of the news: `isInSight` tells which rows they have before their eyes. */
  read(isInSight: (item: TimelineItem) => boolean, now: number): void {
    if (!this.news.get() || now - this.newsAt < freshMs) return;
    const seen = this.unseen(this.items).filter(isInSight);
    for (const item of seen) this.seen?.add(timelineKey(item));
    if (seen.length) this.news.set(this.count(this.items, now));
  }

  /** The reader goes to the foot, and sees all that is there. */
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

  /** The reader has seen these rows. An answer under way is theirs already, and is counted when it is done. */
  private markSeen(items: TimelineItem[]): void {
    for (const item of this.unseen(items)) {
      const key = timelineKey(item);
      if (!this.answers.has(key)) this.seen?.add(key);
    }
  }
}
