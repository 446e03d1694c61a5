import { oncePerFrame } from '~/lib/dom/layout';
import { createStore } from '~/lib/store';
import { fromBottom } from './distance';
import { onUserScroll } from './userScroll';

const movingMs = 3_000;
/** An edge is far when it is more than this part of the view away. */
const farPart = 0.75;

/** Whether the user is scrolling, and which ends of the conversation are far away. */
export interface Edges {
  moving: boolean;
  /** The top is far away, or the bottom. */
  top: boolean;
  bottom: boolean;
}

const still: Edges = { moving: false, top: false, bottom: false };

/** Tracks the user's scrolling of a view. Once they stop, no end counts as far. */
export class ScrollEdges {
  readonly edges = createStore(still);
  private view: HTMLElement | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** Starts tracking a view. Returns a function that stops it. */
  follow(view: HTMLElement): () => void {
    this.view = view;
    const listeners = new AbortController();
    const measure = oncePerFrame(() => this.measure(), listeners.signal);
    const onScroll = () => this.edges.get().moving && measure();
    view.addEventListener('scroll', onScroll, { passive: true, signal: listeners.signal });
    const stopListening = onUserScroll(view, () => this.poke());
    return () => {
      listeners.abort();
      stopListening();
      clearTimeout(this.timer);
    };
  }

  /** Counts as scrolling by the user, as a press on a jump pill does. */
  poke(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.edges.set(still), movingMs);
    this.measure();
  }

  private measure(): void {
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
