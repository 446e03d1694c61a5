import type { AskedQuestion } from '~/core/thread/messageTypes';
import { isAnswered, optionNumber, type Pick } from './picks';

const maxSets = 20;

/** Picks that were not sent yet, so that a card shown again still has them. The newest set comes last. */
const sets = new Map<string, Pick[]>();

/** What makes one question set the same as another. */
export const questionSetKey = (questions: AskedQuestion[]): string =>
  JSON.stringify(
    questions.map(({ header, question, multiSelect, free_text: freeText, options }) => [
      header,
      question,
      Boolean(multiSelect),
      freeText !== false,
      options.map((option, at) => [optionNumber(option, at), option.label]),
    ]),
  );

export const savedPicks = {
  read: (questions: AskedQuestion[]): Pick[] | undefined => sets.get(questionSetKey(questions)),

  keep(questions: AskedQuestion[], picks: Pick[]): void {
    savedPicks.drop(questions);
    if (!picks.some(isAnswered)) return;
    sets.set(questionSetKey(questions), picks);
    const [oldest] = sets.keys();
    if (sets.size > maxSets && oldest !== undefined) sets.delete(oldest);
  },

  drop: (questions: AskedQuestion[]): boolean => sets.delete(questionSetKey(questions)),
};
