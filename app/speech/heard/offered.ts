import type { Approval } from '~/core/model/messageTypes';
import type { Language } from '~/i18n/languages';
import type { Id } from '~/lib/data/fields';
import { matchAnswer, matchChip } from '~/speech/answers/matchAnswer';
import { withoutRecommended } from '~/speech/answers/matchLabel';
import { nextQuestionPart, pickAnswer, setOwnAnswer } from '~/speech/answers/spokenAnswers';

/** What the agent waits for, as far as the voice can tell. */
export type AskedApproval = Pick<Approval, 'kind' | 'key' | 'questions' | 'asked_at'>;

/** What could be answered when the user began to speak. Their words choose from nothing else. */
export interface Offered {
  /** The first question of the open set that waits for an answer, with its options as its form numbers them. */
  question?: {
    key: Id;
    part: number;
    text: string;
    options: { n: number; label: string }[];
    multiSelect?: boolean;
  };
  /** A permission is asked for, which only a tap can give. */
  permission: boolean;
  /** The quick replies; none while a question is open. */
  chips: readonly string[];
  /** The agent's reply that they answer. */
  reply?: string;
}

export const nothingOffered: Offered = { permission: false, chips: [] };

/** Notes what is open now. Call it when the microphone opens. */
export function offeredNow(
  approval: AskedApproval | null | undefined,
  chips: readonly string[],
  reply?: string,
): Offered {
  if (!approval) return { permission: false, chips, reply };
  if (approval.kind !== 'question') return { permission: true, chips: [] };
  const { key, questions } = approval;
  const part = nextQuestionPart(key);
  const asked = questions[part];
  if (!asked) return nothingOffered;
  const options = asked.options.map(({ n, label }, at) => ({ n: n ?? at + 1, label }));
  return {
    question: { key, part, text: asked.question, options, multiSelect: asked.multiSelect },
    permission: false,
    chips: [],
  };
}

/** A question with its options, as the app says it or has words checked against it. */
export const questionText = ({ text, options }: NonNullable<Offered['question']>) =>
  [text, ...options.map(({ n, label }) => `${n}. ${label}`)].join('\n');

/** What heard words choose: options of the question, or a quick reply. `names` is what the user is shown, `text` its words. */
export type Choice =
  | { kind: 'options'; names: string; text: string; key: Id; part: number; selected: number[] }
  | { kind: 'chip'; names: string; text: string };

/** "The last one" may be in the agent's text, so a place only counts if one more reply wouldn't change it. */
function chosenChip(words: string, { chips, reply }: Offered, lang: Language): number {
  const index = matchChip(words, chips, lang, reply);
  return index !== null && index === matchChip(words, [...chips, ''], lang, reply) ? index : -1;
}

export function choiceOf(words: string, offered: Offered, lang: Language): Choice | null {
  const { question, chips } = offered;
  if (!question) {
    const index = chosenChip(words, offered, lang);
    const text = chips[index];
    return text === undefined ? null : { kind: 'chip', names: `${index + 1}: ${text}`, text };
  }
  const { key, part, options } = question;
  const selected = matchAnswer(words, question, { lang })?.selected;
  if (!selected) return null;
  const chosen = options
    .filter(({ n }) => selected.includes(n))
    .map(({ n, label }) => ({ n, text: withoutRecommended(label) }));
  const names = chosen.map(({ n, text }) => `${n}: ${text}`).join(', ');
  return { kind: 'options', names, text: chosen.map(({ text }) => text).join(', '), key, part, selected };
}

/** Gives words to the open question: the options that they choose, or else the user's own answer. False if it takes neither. */
export function answerWith(words: string, offered: Offered, lang: Language): boolean {
  const { question } = offered;
  if (!question) return false;
  const choice = choiceOf(words, offered, lang);
  return choice?.kind === 'options'
    ? pickAnswer(choice.key, choice.part, choice.selected)
    : setOwnAnswer(question.key, question.part, words.trim(), true);
}
