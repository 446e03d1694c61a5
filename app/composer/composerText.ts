import { createStore, type Store, useStore } from '~/lib/store';

/** The text in a composer's box. Read and change it here, not through the element. */
export type ComposerText = Store<string>;

export const createComposerText = (): ComposerText => createStore('');

/** Whether the box holds more than white space. The caller does not re-render for every keystroke. */
export const useHasText = (composer: ComposerText): boolean => useStore(composer, (text) => /\S/.test(text));

/** Empties the box and returns its trimmed text. */
export function takeComposerText(composer: ComposerText): string {
  const text = composer.get().trim();
  composer.set('');
  return text;
}
