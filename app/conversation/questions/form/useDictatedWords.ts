import { createRef, useEffect, useState } from 'react';
import { createStore, useStore } from '~/lib/store';
import { useMicRefusal } from '~/shell/controls/mic/useMicRefusal';
import { currentDictationMode } from '~/speech/dictation/dictationMode';
import { phraseListener } from '~/speech/dictation/mic/phraseListener';

const nowhere = -1;

/** Listens for the user's own words, for one of `count` questions at a time. */
export function useDictatedWords(count: number, onHeard: (question: number, words: string) => void) {
  const [listening] = useState(() => createStore(nowhere));
  const [boxes] = useState(() => Array.from({ length: count }, () => createRef<HTMLTextAreaElement>()));
  const refusal = useMicRefusal();
  useEffect(
    () => () => {
      if (listening.get() !== nowhere) phraseListener.stop();
    },
    [listening],
  );

  const hear = async (question: number) => {
    listening.set(question);
    const { text, error } = await phraseListener.listen({ chime: true });
    listening.set(nowhere);
    refusal.noteError(error);
    if (text) onHeard(question, text);
  };
  return {
    /** For each question's text box. */
    boxes,
    /** The question that is listened for. */
    question: useStore(listening),
    /** Says why the microphone doesn't open, when it is refused. */
    refusal: refusal.line,
    /** Returns whether it started, which it does not while another question has the microphone. */
    listen(question: number): boolean {
      if (listening.get() !== nowhere) return false;
      // The keyboard's own mic key needs only the caret in the box.
      if (currentDictationMode() === 'keyboard') boxes[question]?.current?.focus();
      else void hear(question);
      return true;
    },
  };
}
