import { useState } from 'react';
import {
  AnswerContext,
  type AnswerOperations,
  type AnswerResult,
  type QuestionAnswer,
} from '~/conversation/AnswerContext';
import { ApprovalCard } from '~/conversation/questions/ApprovalCard';
import { optionNumber } from '~/conversation/questions/form/picks';
import { sendSessionAnswer } from '~/core/api/conversations/conversations';
import type { DashboardNeed } from '~/core/sessions/reads/dashboardAnswer';
import type { Approval } from '~/core/thread/messageTypes';
import { useTranslate } from '~/i18n/runtime';
import { serverOf } from '~/lists/home/dashboardRules';
import { Outcome } from '~/shell/ui/feedback/Outcome';
import { ServerChip, ThreadLink } from './rowParts';

/** The chosen options and the user's own words. */
function answerText({ options, questions }: Approval, choice: number | QuestionAnswer[]): string {
  if (!Array.isArray(choice)) return options.find(({ n }) => n === choice)?.label ?? '';
  const words = choice.flatMap(({ question_index: at, selected, other_text }) => {
    const offered = questions[at]?.options ?? [];
    const chosen = offered.filter((option, index) => selected.includes(optionNumber(option, index)));
    return [...chosen.map(({ label }) => label), other_text];
  });
  return words.filter(Boolean).join(', ');
}

interface NeedCardProps {
  need: DashboardNeed;
  /** Sends the answer, and keeps the card until its outcome could be read. */
  onAnswer: (send: () => Promise<AnswerResult>) => Promise<AnswerResult>;
  /** The approval with this key is over; `next` is what the thread asks now. */
  onSettled: (need: DashboardNeed, key: string, next: Approval | null) => void;
}

/** A thread's question or permission request, answered in place. */
export function NeedCard({ need, onAnswer, onSettled }: NeedCardProps) {
  const t = useTranslate();
  const { session, kind, approval } = need;
  const [answered, setAnswered] = useState<{ need: DashboardNeed; outcome: string }>();

  const answer: AnswerOperations['answer'] = (asked, choice) =>
    onAnswer(async () => {
      const { key, id } = asked;
      const fields = Array.isArray(choice) ? { answers: choice, request_id: id || undefined } : { choice };
      const result = await sendSessionAnswer({ session, key, ...fields }, serverOf(need));
      if (!result.ok && !result.changed) return { error: result.error, key };
      const next = result.ok ? result.res.approval : result.approval;
      const outcome = result.ok ? t('speech.answered', { label: answerText(asked, choice) }) : t('pairAsk.answered');
      setAnswered({ need, outcome });
      onSettled(need, key, next);
      return result.ok ? { error: '', key: '' } : { error: t('home.questionChanged'), key: next?.key ?? '' };
    });
  return (
    <article className="dash-card need-card" data-session={session} data-kind={kind}>
      <div className="dash-line">
        <ThreadLink thread={need} />
        <ServerChip server={need.server} />
        <span className="dash-end badge approval">
          {t(kind === 'question' ? 'home.kindQuestion' : 'home.kindApproval')}
        </span>
      </div>
      {/* When the same is asked anew, that is another entry. */}
      {answered?.need === need ? (
        <Outcome>{answered.outcome}</Outcome>
      ) : (
        approval && (
          <AnswerContext value={{ session, answer }}>
            <ApprovalCard key={approval.key} approval={approval} />
          </AnswerContext>
        )
      )}
    </article>
  );
}
