import { ChevronRight } from 'lucide-react';
import { mergedStore } from '~/core/servers/serverStore';
import type { DashboardNeed } from '~/core/sessions/reads/dashboardAnswer';
import { type AnswerResult, isAnsweredElsewhere, type LeftWords } from '~/core/thread/answers';
import { useTranslate } from '~/i18n/runtime';
import { afterVisible, failureMs } from '~/lib/dom/visibility';
import { Outcome } from '~/shell/ui/feedback/Outcome';
import { ThreadLink } from './rowParts';

/** A question that is over: the user has answered it, or somebody else was first. */
interface EndedNeed {
  /** As the card goes on showing it. */
  need: DashboardNeed;
  /** How the user's answer went, and what it was. */
  result?: AnswerResult;
  label?: string;
  /** What the user had written when it ended. */
  left?: LeftWords;
  /** How high its card was, in px. */
  height?: number;
}

/**
 * Their cards stay until that could be read or, if somebody else was first, until the user closes them. While the user
 * answers one after another, none shrinks or goes: the keys of the next would move, and ignore the press.
 */
export const endedNeeds = mergedStore<readonly EndedNeed[]>([]);

export const closeNeed = (session: string) =>
  endedNeeds.set((all) => all.filter(({ need }) => need.session !== session));

const isKept = ({ left, result }: EndedNeed) => Boolean(left || (result && isAnsweredElsewhere(result)));

let stopWaiting = () => {};

export function endNeed(outcome: EndedNeed): void {
  const last = endedNeeds.get().find((one) => one.need.session === outcome.need.session);
  endedNeeds.set((all) => [...all.filter((one) => one !== last), { ...last, ...outcome }]);
  stopWaiting();
  stopWaiting = afterVisible(failureMs, () =>
    endedNeeds.set((all) =>
      all.filter(isKept).map((one) => ({ ...one, height: undefined, need: { ...one.need, approval: null } })),
    ),
  );
}

interface EndedNoteProps {
  ended: EndedNeed;
  onClose: () => void;
}

/** Says what came of a question. The user's words that were no answer lead to the thread that has them now. */
export function EndedNote({ ended: { need, result, label = '', left }, onClose }: EndedNoteProps) {
  const t = useTranslate();
  if (!left && !result?.error) return <Outcome>{t('speech.answered', { label })}</Outcome>;
  return (
    <div className="ended-note">
      <Outcome failed onClose={onClose}>
        {t(left?.maybeSent ? 'thread.maybeSent' : 'pairAsk.answered')}
      </Outcome>
      {left?.words && (
        <ThreadLink thread={need} className="left-thread">
          <span className="dash-text">{left.words}</span>
          <ChevronRight size="1em" aria-hidden />
        </ThreadLink>
      )}
    </div>
  );
}
