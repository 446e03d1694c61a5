import { createStore, type Store, useStore } from '~/lib/store';
import { changeBetween, splice, type TextChange } from './textChange';

/** Words that show in a box while they are spoken, or a "…" in their place. They are no part of the box's text. */
export interface LiveWords extends TextChange {
  /** The text in which they show. */
  of: string;
}

/** The text in a composer's box. Read and change it here, not through the element. */
export interface ComposerText extends Store<string> {
  live: Store<LiveWords | null>;
}

export const createComposerText = (): ComposerText => ({
  ...createStore(''),
  live: createStore<LiveWords | null>(null),
});

/** Whether the box shows more than white space. The caller does not re-render for every keystroke. */
export function useHasText(composer: ComposerText): boolean {
  const hasText = useStore(composer, (text) => /\S/.test(text));
  const isLive = useStore(composer.live, (live) => live !== null);
  return hasText || isLive;
}

const withLive = (text: string, live: LiveWords | null) => (live?.of === text ? splice(text, live) : text);

/** What the box shows: its text with the live words in it. */
export const textWithLive = (composer: ComposerText) => withLive(composer.get(), composer.live.get());
export const useShownText = (composer: ComposerText) => withLive(useStore(composer), useStore(composer.live));

/** Where a place in what the box shows is in its text. A place within the live words is right behind them. */
export function placeInText(composer: ComposerText, shownAt: number): number {
  const live = composer.live.get();
  if (live?.of !== composer.get() || shownAt <= live.from) return shownAt;
  return Math.max(live.to, shownAt - live.words.length + live.to - live.from);
}

/**
 * Takes what the user has made of what the box shows. Their change goes into the text, before or after the live words, as the
 * caret tells.
 */
export function typeInto(composer: ComposerText, typed: string, caret?: number): void {
  const [text, live, shown] = [composer.get(), composer.live.get(), textWithLive(composer)];
  if (live?.of !== text) {
    composer.set(typed);
    return;
  }
  const { from: start, to: end, words } = changeBetween(shown, typed, caret);
  const changed = { from: placeInText(composer, start), to: placeInText(composer, end), words };
  const next = splice(text, changed);
  const isBefore = start <= live.from;
  const to = isBefore ? Math.max(changed.from + words.length, next.length - text.length + live.to) : live.to;
  const from = isBefore ? Math.max(changed.from + words.length, to - live.to + live.from) : live.from;
  composer.live.set({ ...live, of: next, from, to });
  composer.set(next);
}
