import type { AskedQuestion } from '~/core/model/messageTypes';

interface Reading {
  /** The question and the option of each answer that is a label. */
  chosen: string[];
  own: string[];
}

const bare = (label: string) => label.trim().toLowerCase();
const optionKey = (question: number, label: string) => `${question} ${bare(label)}`;

const isBetter = (one: Reading, other: Reading) =>
  one.chosen.length - other.chosen.length || other.own.length - one.own.length;

/** An answer with more of them, such as a pasted list, would take seconds to divide. It stays whole. */
const mostCommas = 100;

/**
 * Reads a stored answer: what was chosen and written for each question in turn, with commas between. Labels and own words
 * may hold commas themselves, so of all ways to divide it the one with the most labels counts. A question with one answer
 * has either a label or own words.
 */
export function readToolAnswer(answer: string, questions: AskedQuestion[]) {
  const ends = [...answer.matchAll(/,|$/g)].map(({ index }) => index);
  const known = new Map<string, Reading | undefined>();

  const read = (from: number, at: number): Reading | undefined => {
    const key = `${from} ${at}`;
    if (!known.has(key)) known.set(key, findBest(from, at));
    return known.get(key);
  };
  const findBest = (from: number, at: number): Reading | undefined => {
    const question = questions[at];
    if (!question) return answer.slice(from).trim() ? undefined : { chosen: [], own: [] };
    const readings = ends.flatMap((end) => {
      const part = answer.slice(from, end).trim();
      if (!part) return [];
      const isLabel = question.options.some(({ label }) => bare(label) === bare(part));
      const rest = read(end + 1, isLabel && question.multiSelect ? at : at + 1);
      if (!rest) return [];
      return isLabel
        ? { ...rest, chosen: [optionKey(at, part), ...rest.chosen] }
        : { ...rest, own: [part, ...rest.own] };
    });
    const unanswered = read(from, at + 1);
    return [...readings, ...(unanswered ? [unanswered] : [])].reduce<Reading | undefined>(
      (best, one) => (best && isBetter(one, best) <= 0 ? best : one),
      undefined,
    );
  };

  const isTooLong = ends.length - 1 > mostCommas;
  const { chosen, own } = (isTooLong ? undefined : read(0, 0)) ?? { chosen: [], own: [answer] };
  return {
    isChosen: (question: number, label: string) => chosen.includes(optionKey(question, label)),
    own: own.join(', '),
  };
}
