import { matchAnswer, matchChip } from '~/speech/answers/matchAnswer';
import { withoutRecommended } from '~/speech/answers/matchLabel';
import { nextQuestionPart } from '~/speech/answers/spokenAnswers';
import type { LoopContext } from '~/speech/handsFree/LoopContext';

/** What heard words choose: options of the open question, or a quick reply. `names` is what the user is shown. */
export type AnswerPick =
  | { kind: 'options'; names: string; key: string; part: number; selected: number[] }
  | { kind: 'chip'; names: string; chip: string };

/** One question of the open set, with its options numbered as its form numbers them. */
export function questionAt({ question }: LoopContext, part: number) {
  const asked = question?.questions[part];
  return asked && { ...asked, options: asked.options.map(({ n, label }, at) => ({ n: n ?? at + 1, label })) };
}

/** While a question is open, words can pick only its options; otherwise one of the quick replies. */
export function pickFromWords(loop: LoopContext, words: string): AnswerPick | null {
  const { question, chips, deps } = loop;
  const lang = deps.language();
  if (!question) {
    const index = matchChip(words, chips, lang) ?? -1;
    const chip = chips[index];
    return chip === undefined ? null : { kind: 'chip', names: `${index + 1}: ${chip}`, chip };
  }
  const part = nextQuestionPart(question.key);
  const asked = questionAt(loop, part);
  const selected = asked && matchAnswer(words, asked, { lang })?.selected;
  if (!selected) return null;
  const names = asked.options
    .filter(({ n }) => selected.includes(n))
    .map(({ n, label }) => `${n}: ${withoutRecommended(label)}`);
  return { kind: 'options', names: names.join(', '), key: question.key, part, selected };
}
