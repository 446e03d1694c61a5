import type { BriefingItem } from './briefing';

/** The user's place in a briefing, and the chats that were put off until its end. */
export class BriefingQueue {
  private index = 0;
  private later: BriefingItem[] = [];

  constructor(private items: BriefingItem[] = []) {}

  get current(): BriefingItem | undefined {
    return this.items[this.index];
  }

  get upcoming(): BriefingItem | undefined {
    return this.items[this.index + 1];
  }

  /** The current item, unless it is the summary. */
  get chat(): BriefingItem | undefined {
    return this.current?.kind === 'summary' ? undefined : this.current;
  }

  /** As in "2 of 5 · 1 for later". */
  get position(): string {
    const place = this.chat && `${this.index + 1} of ${this.items.length - 1}`;
    return [place, this.later.length && `${this.later.length} for later`].filter(Boolean).join(' · ');
  }

  /** Moves on; from the summary back to the chats that were kept for later. */
  next(): 'moved' | 'backToLater' | 'end' {
    if (this.upcoming) {
      this.index += 1;
      return 'moved';
    }
    if (this.later.length === 0) return 'end';
    this.items = [...this.later, ...this.items.slice(-1)];
    this.later = [];
    this.index = 0;
    return 'backToLater';
  }

  /** Puts the current chat off; the next item takes its place. False on the summary. */
  keepForLater(): boolean {
    const { chat } = this;
    if (!chat) return false;
    this.later = [...this.later, chat];
    this.items = this.items.filter((item) => item !== chat);
    return true;
  }

  /** Moves to the first chat of the next or the previous person. False when there is none. */
  skipPerson(direction: 1 | -1): boolean {
    const { items, current } = this;
    let at = this.index;
    while (items[at] && items[at]?.person === current?.person) at += direction;
    const reached = items[at];
    if (!reached || reached.kind === 'summary') return false;
    while (items[at - 1]?.person === reached.person) at -= 1;
    this.index = at;
    return true;
  }
}
