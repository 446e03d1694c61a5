import type { AskedQuestion } from '~/core/thread/messageTypes';
import { useStore } from '~/lib/store';
import { speech } from '~/speech/store/speech';
import { useAnswerer } from './answerContext';
import { matchReadingSentence } from './readingMatch';

/** The sentence being read aloud, unless it belongs to another conversation than the card's. Otherwise empty. */
export function useSpokenSentence(): string {
  const { session } = useAnswerer();
  return useStore(speech.state, ({ now }) => (now?.live && now.session === session ? now.sentence : ''));
}

/** The question, and the option of it, that is being read aloud. */
export function useReadingMatch(questions: AskedQuestion[]) {
  const sentence = useSpokenSentence();
  return sentence ? matchReadingSentence(sentence, questions) : null;
}
