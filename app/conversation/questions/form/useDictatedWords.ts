import { useEffect, useState } from 'react';
import { cancelQuietListen, listenQuiet } from '~/core/native/speech/listen';
import { createStore, useStore } from '~/lib/store';

const nowhere = -1;

/** Listens for the user's own words, for one question at a time. */
export function useDictatedWords(onHeard: (question: number, words: string) => void) {
  const [listening] = useState(() => createStore(nowhere));
  useEffect(
    () => () => {
      if (listening.get() !== nowhere) cancelQuietListen();
    },
    [listening],
  );

  const hear = async (question: number) => {
    listening.set(question);
    const { text } = await listenQuiet({ chime: true });
    listening.set(nowhere);
    if (text) onHeard(question, text);
  };
  return {
    /** The question that is listened for. */
    question: useStore(listening),
    /** Returns whether it started, which it does not while another question has the microphone. */
    listen(question: number): boolean {
      if (listening.get() !== nowhere) return false;
      void hear(question);
      return true;
    },
  };
}
