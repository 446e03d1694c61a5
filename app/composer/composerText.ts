import { createStore, type Store, useStore } from '~/lib/store';

/** The text in a composer's box. Read and change it here, not through the element. */
export type ComposerText = Store<string>;

export const createComposerText = (): ComposerText => createStore('');

/** Whether the box holds more than white space. The caller does not re-render for every keystroke. */
export const useHasText = (composer: ComposerText): boolean => useStore(composer, (text) => /\S/.test(text));

/** A box's text while dictation shows unfinished words or a "…" in it, and the text without them. */
interface Unfinished {
  text: string;
  base: string;
}

const unfinished = new WeakMap<ComposerText, Unfinished | null>();

/** Call before the text goes into the box, and with null when dictation takes it away again. */
export const markUnfinished = (composer: ComposerText, mark: Unfinished | null) => void unfinished.set(composer, mark);

/** The text that is worth keeping as a draft. */
export function finishedText(composer: ComposerText): string {
  const mark = unfinished.get(composer);
  return mark?.text === composer.get() ? mark.base : composer.get();
}
