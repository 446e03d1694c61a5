import type { QuestionOption } from '~/core/model/messageTypes';
import { highestFirst } from '~/lib/data/lists';
import { useStore } from '~/lib/store';
import { speech } from '~/speech/store/speech';
import { useAnswerer } from './answerContext';

/** The words of a question and its options. */
interface ReadQuestion {
  question: string;
  options: Omit<QuestionOption, 'n'>[];
}

/** The question that is read aloud, and which of its options; both are counted from 0. */
interface ReadingMatch {
  q: number;
  option: number | null;
}

/** A text as its bare words: letters and digits of any script. */
const normalizeWords = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/** Anything shorter occurs in too many sentences to be a match. */
const leastLetters = 4;

const questionCount = /^\s*question\s+(\d+)\s+of\s+\d+\.?/i;
const optionCount = /^\s*option\s+\d+\s*:/i;

/** Finds what a spoken sentence reads from a question set. */
export function matchReadingSentence(sentence: string, questions: ReadQuestion[]): ReadingMatch | null {
  const count = questionCount.exec(sentence);
  const rest = normalizeWords(sentence.replace(count ? questionCount : optionCount, ''));
  const named = Number(count?.[1]) - 1;
  if (!rest && questions[named]) return { q: named, option: null };
  const isOption = optionCount.test(sentence);
  const least = isOption ? 1 : leastLetters;
  if (rest.length < least) return null;

  const asked = isOption ? -1 : questions.findIndex(({ question }) => normalizeWords(question).includes(rest));
  if (asked >= 0) return { q: asked, option: null };

  const options = questions.flatMap((question, q) =>
    question.options.map((given, option) => ({ q, option, given, label: normalizeWords(given.label) })),
  );
  const fitting = options.filter(({ label }) => label === rest || (label.length >= least && rest.startsWith(label)));
  const found =
    highestFirst(fitting, ({ label }) => label.length)[0] ??
    options.find(({ given }) => normalizeWords(given.description ?? given.detail ?? '').includes(rest));
  return found ? { q: found.q, option: found.option } : null;
}

/** The sentence being read aloud, unless it belongs to another conversation than the card's. Otherwise empty. */
export function useReadingText(): string {
  const { session } = useAnswerer();
  return useStore(speech.state, ({ now }) => (now?.live && now.session === session ? now.sentence : ''));
}

/** The question, and the option of it, that is being read aloud. */
export function useReadingMatch(questions: ReadQuestion[]) {
  const sentence = useReadingText();
  return sentence ? matchReadingSentence(sentence, questions) : null;
}
