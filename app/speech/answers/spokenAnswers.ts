import type { Id } from '~/lib/data/fields';

/** An open question form, as far as it can be answered by voice. Questions are counted from 0. */
interface SpokenForm {
  /** The first question that was not dealt with yet, −1 when all were. */
  nextPart(): number;
  pick(question: number, options: number[]): boolean;
  own(question: number, words: string, final: boolean): boolean;
  listen(): boolean;
}

const forms = new Map<Id, SpokenForm>();

/** Offers a form under the key of its question. Returns a function that withdraws it. */
export function registerQuestionForm(key: Id, form: SpokenForm): () => void {
  forms.set(key, form);
  return () => {
    if (forms.get(key) === form) forms.delete(key);
  };
}

/** Whether a question can be answered in a form. While that sends an answer, it takes no other. */
export const hasQuestionForm = (key: Id): boolean => forms.has(key);

/** The first question that waits for an answer, −1 when none does. */
export const nextQuestionPart = (key: Id): number => forms.get(key)?.nextPart() ?? -1;

/** Chooses options by their numbers. The set is sent with its last answer. False when the form refuses them. */
export const pickAnswer = (key: Id, question: number, options: number[]): boolean =>
  forms.get(key)?.pick(question, options) ?? false;

/** Shows words as the user's own answer while they are heard, and takes them once they are final. */
export const setOwnAnswer = (key: Id, question: number, words: string, final: boolean): boolean =>
  forms.get(key)?.own(question, words, final) ?? false;

/** Dictates into the first question that still waits and takes the user's own words. False when there is none. */
export const listenForQuestion = (key: Id): boolean => forms.get(key)?.listen() ?? false;
