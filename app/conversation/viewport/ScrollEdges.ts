import { oncePerFrame } from '~/lib/dom/layout';
import { createStore } from '~/lib/store';
import { fromBottom, onUserScroll } from './distance';

const movingMs = 3_000;
/** An edge is far when it is more than this part of the view away. */
const farPart = 0.75;

/** Where the reader is between the ends of a conversation, while they are on the move. */
export interface Edges {
  moving: boolean;
  /** The top is far away, or the bottom. */
  top: boolean;
  bottom: boolean;
}

const still: Edges = { moving: false, top: false, bottom: false };

/** Follows how a view is scrolled by its reader. Once they have come to rest, no end counts as far. */
export class ScrollEdges {
  readonly edges = createStore(still);
  private view: HTMLElement | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** Starts with a view. Answers how to leave it. */
  follow(view: HTMLElement): () => void {
    this.view = view;
    const over = new AbortController();
    const look = oncePerFrame(() => this.look(), over.signal);
    const onScroll = () => this.edges.get().moving && look();
    view.addEventListener('scroll', onScroll, { passive: true, signal: over.signal });
    const unfollow = onUserScroll(view, () => this.poke());
    return () => {
      over.abort();
      unfollow();
      clearTimeout(this.timer);
    };
  }

  /** The reader is on the move, by a key if not by a finger. */
  poke(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.edges.set(still), movingMs);
    this.look();
  }

  private look(): void {
    const { view } = this;
    if (!view) return;
    const far = view.clientHeight * farPart;
    const top = view.scrollTop > far;
    const bottom = fromBottom(view) > far;
    this.edges.set((now) =>
      now.moving && now.top === top && now.bottom === bottom ? now : { moving: true, top, bottom },
    );
  }
}
