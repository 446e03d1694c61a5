import { createStore, type Store } from '~/lib/store';

/** The words in a thread's text box. Whoever shows, follows or changes them goes through here, not through the box. */
export type ComposerText = Store<string>;

export const createComposerText = (): ComposerText => createStore('');

/** Takes the words out of the box. */
export function takeComposerText(composer: ComposerText): string {
  const text = composer.get().trim();
  composer.set('');
  return text;
}
