import { AnswerContext, type AnswerOperations } from '~/conversation/AnswerContext';
import { ApprovalCard } from '~/conversation/questions/ApprovalCard';
import { sendSessionAnswer } from '~/core/api/conversations/conversations';
import type { DashboardNeed } from '~/core/sessions/reads/dashboardAnswer';
import type { Approval } from '~/core/thread/messageTypes';
import { useTranslate } from '~/i18n/runtime';
import { ServerChip, ThreadLink } from './rowParts';

interface NeedCardProps {
  need: DashboardNeed;
  /** The approval with this key is over; `next` is what the thread asks now. */
  onSettled: (need: DashboardNeed, key: string, next: Approval | null) => void;
}

/** A thread's question or permission request, answered in place. */
export function NeedCard({ need, onSettled }: NeedCardProps) {
  const t = useTranslate();
  const { session, kind, approval } = need;

  const answer: AnswerOperations['answer'] = async ({ key, id }, choice) => {
    const fields = Array.isArray(choice) ? { answers: choice, request_id: id || undefined } : { choice };
    const result = await sendSessionAnswer({ session, key, ...fields });
    if (!result.ok && !result.changed) return { error: result.error, key };
    const next = result.ok ? result.res.approval : result.approval;
    onSettled(need, key, next);
    return result.ok ? { error: '', key: '' } : { error: t('home.questionChanged'), key: next?.key ?? '' };
  };
  return (
    <article className="dash-card need-card" data-session={session} data-kind={kind}>
      <div className="dash-line">
        <ThreadLink thread={need} />
        <ServerChip server={need.server} />
        <span className="dash-end badge approval">
          {t(kind === 'question' ? 'home.kindQuestion' : 'home.kindApproval')}
        </span>
      </div>
      {approval && (
        <AnswerContext value={{ session, answer }}>
          <ApprovalCard key={approval.key} approval={approval} />
        </AnswerContext>
      )}
    </article>
  );
}
