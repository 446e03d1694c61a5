import type { SpeechNow } from '~/core/api/speech/speech';
import type { Approval } from '~/core/thread/messageTypes';

const mostSuggestions = 4;

/** A one-tap answer: an option of the agent's question, or a reply to send. */
export interface AnswerChip {
  label: string;
  option?: { n: number; key: string };
  /** "agent" when the agent itself suggested it. */
  fromChip?: 'agent';
}

/** A question that one tap can answer. Others are answered in the thread. */
function chipApproval(approval: Approval | null | undefined): Approval | undefined {
  if (!approval?.key || approval.options.length === 0) return undefined;
  return approval.multiSelect || approval.partial || approval.several ? undefined : approval;
}

/** The options of the open question, or else the suggested replies. */
export function answerChips(answers: SpeechNow['answers']): AnswerChip[] {
  const approval = chipApproval(answers?.approval);
  if (approval) return approval.options.map(({ n, label }) => ({ label, option: { n, key: approval.key } }));
  return (answers?.suggestions ?? [])
    .filter(({ text }) => text.trim())
    .slice(0, mostSuggestions)
    .map(({ text, source, agent }) => ({ label: text, fromChip: source === 'agent' && agent ? 'agent' : undefined }));
}

/** Equal for two sets of chips that offer the same answers to the same thing. */
export const chipSetKey = (session: string | undefined, chips: AnswerChip[]): string =>
  JSON.stringify([session, chips[0]?.option?.key, chips.map(({ label }) => label)]);
