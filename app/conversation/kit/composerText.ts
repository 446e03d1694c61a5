import { createStore, type Store, useStore } from '~/lib/store';

/** The words in a thread's text box. Whoever shows or changes them goes through here, not through the box. */
export interface ComposerText extends Store<string> {
  /** Hands the words over and leaves the box empty. */
  send(): void;
}

export function createComposerText(onSend: (text: string) => void): ComposerText {
  const text = createStore('');
  return {
    ...text,
    send() {
      const words = text.get().trim();
      text.set('');
      onSend(words);
    },
  };
}

export const useComposerText = (composer: ComposerText) => useStore(composer);
