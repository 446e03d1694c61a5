import type { Approval } from '~/core/thread/messageTypes';
import type { Language } from '~/i18n/languages';
import { matchAnswer, matchChip } from '~/speech/answers/matchAnswer';
import { withoutRecommended } from '~/speech/answers/matchLabel';
import { nextQuestionPart } from '~/speech/answers/spokenAnswers';

/** What the agent waits for, as far as the voice can tell. */
export type AskedApproval = Pick<Approval, 'kind' | 'key' | 'questions'>;

/** What could be answered when the user began to speak. Their words choose from nothing else. */
export interface Offered {
  /** The first question of the open set that waits for an answer, with its options as its form numbers them. */
  question?: {
    key: string;
    part: number;
    text: string;
    options: { n: number; label: string }[];
    multiSelect?: boolean;
  };
  /** A permission is asked for, which only a tap can give. */
  permission: boolean;
  /** The quick replies; none while a question is open. */
  chips: readonly string[];
}

export const nothingOffered: Offered = { permission: false, chips: [] };

/** Notes what is open now. Call it when the microphone opens. */
export function offeredNow(approval: AskedApproval | null | undefined, chips: readonly string[]): Offered {
  if (!approval) return { permission: false, chips };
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

/** What heard words choose: options of the question, or a quick reply. `names` is what the user is shown. */
export type Choice =
  | { kind: 'options'; names: string; key: string; part: number; selected: number[] }
  | { kind: 'chip'; names: string; chip: string };

export function choiceOf(words: string, { question, chips }: Offered, lang: Language): Choice | null {
  if (!question) {
    const index = matchChip(words, chips, lang) ?? -1;
    const chip = chips[index];
    return chip === undefined ? null : { kind: 'chip', names: `${index + 1}: ${chip}`, chip };
  }
  const { key, part, options } = question;
  const selected = matchAnswer(words, question, { lang })?.selected;
  if (!selected) return null;
  const names = options
    .filter(({ n }) => selected.includes(n))
    .map(({ n, label }) => `${n}: ${withoutRecommended(label)}`);
  return { kind: 'options', names: names.join(', '), key, part, selected };
}
