import { useEffect, useRef, useState } from 'react';
import { ApprovalCard } from '~/conversation/questions/ApprovalCard';
import { AnswerContext, type Answerer } from '~/conversation/questions/answerContext';
import { threadPath } from '~/core/links/threadLinks';
import { useListed } from '~/core/notices/listed';
import type { DashboardNeed } from '~/core/sessions/reads/dashboardAnswer';
import {
  type AnswerResult,
  answerQuestion,
  isAnsweredElsewhere,
  noteQuestion,
  optionNumber,
  type QuestionAnswer,
  questionSetKey,
} from '~/core/thread/answers';
import type { Approval } from '~/core/thread/messageTypes';
import { formatItems, useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { useServerOf } from '~/lists/home/dashboardRules';
import { type Followed, useFollow } from '~/shell/notices/useFollow';
import { Outcome } from '~/shell/ui/feedback/Outcome';
import { closeEndedNeed, LeftWordsNote, useLeftWords } from './LeftWords';
import { ServerChip, ThreadLink, titleOf } from './rowParts';
import { useOutcomeInSight } from './useOutcomeInSight';

/** The chosen options and the user's own words. */
function answerText({ options, questions }: Approval, choice: Id | QuestionAnswer[]): string {
  if (!Array.isArray(choice)) return options.find(({ n }) => n === choice)?.label ?? '';
  const words = choice.flatMap(({ question_index: at, selected, other_text }) => {
    const offered = questions[at]?.options ?? [];
    const chosen = offered.filter((option, index) => selected.includes(optionNumber(option, index)));
    return [...chosen.map(({ label }) => label), other_text];
  });
  return formatItems(words);
}

interface NeedCardProps {
  need: DashboardNeed;
  /** Sends the answer, and keeps the card until its outcome could be read. */
  onAnswer: (send: () => Promise<AnswerResult>) => Promise<AnswerResult>;
  /** The question is over. */
  onSettled: () => void;
  /** Closes the card of a question that was answered elsewhere. */
  onClose: () => void;
}

/** A thread's question or permission request, answered in place. */
export function NeedCard({ need, onAnswer, onSettled, onClose }: NeedCardProps) {
  const t = useTranslate();
  const { session, kind, approval } = need;
  const title = titleOf(need);
  const follow = useFollow();
  const latest = useRef<Followed>(undefined);
  const serverOf = useServerOf();
  const [lastAnswer, setLastAnswer] = useState<{ need: DashboardNeed; result: AnswerResult; label: string }>();
  // When the same is asked anew, that is another entry.
  const answered = lastAnswer?.need === need ? lastAnswer : undefined;
  const left = useLeftWords(need);
  const { card, line } = useOutcomeInSight(answered ?? left, approval?.key);
  // One that is far below raises a notice.
  useListed([session], { box: card });
  const hasEnded = left !== undefined && left.questions === questionSetKey(approval?.questions ?? []);

  // The first question may come from an old copy, but what takes its place is what the thread asks now.
  const [firstKey] = useState(approval?.key);
  useEffect(() => {
    if (approval && approval.key !== firstKey) noteQuestion(session, approval);
  }, [session, approval, firstKey]);

  const answer: Answerer['answer'] = (asked, choice) =>
    onAnswer(async () => {
      const followed = follow();
      latest.current = followed;
      const result = await answerQuestion(session, asked, choice, serverOf(need));
      const { error } = result;
      if (error) {
        const text = t('thread.notSentTo', { title, why: error });
        followed.tellIfLeft({ text, failed: true, path: threadPath(session) });
      }
      if (result.next === undefined) return result;
      setLastAnswer({ need, result, label: answerText(asked, choice) });
      onSettled();
      return result.error && result.next ? { ...result, error: t('home.questionChanged') } : result;
    });
  const close = () => {
    latest.current?.dismiss();
    closeEndedNeed(session);
    onClose();
  };
  return (
    <article ref={card} className="dash-card need-card" data-session={session} data-kind={kind}>
      <div className="dash-line">
        <ThreadLink thread={need} />
        <ServerChip server={need.server} />
        <span className="dash-end badge approval">
          {t(kind === 'question' ? 'home.kindQuestion' : 'home.kindApproval')}
        </span>
      </div>
      {left && <LeftWordsNote need={need} left={left} line={line} onClose={close} />}
      {hasEnded ? null : answered ? (
        <div ref={line}>
          {isAnsweredElsewhere(answered.result) ? (
            <Outcome failed onClose={close}>
              {answered.result.error}
            </Outcome>
          ) : (
            <Outcome>{t('speech.answered', { label: answered.label })}</Outcome>
          )}
        </div>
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
