import { ChevronRight, X } from 'lucide-react';
import { type RefObject, useEffect, useEffectEvent } from 'react';
import { mergedStore } from '~/core/pairing/serverStore';
import type { DashboardNeed } from '~/core/sessions/reads/dashboardAnswer';
import { type LeftWords, onWordsLeft } from '~/core/thread/answers';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import { ThreadLink } from './rowParts';

/** Questions that ended while the user was writing an answer. Their cards stay until the user closes them. */
export const endedNeeds = mergedStore<readonly { need: DashboardNeed; left: LeftWords }[]>([]);

export const closeEndedNeed = (session: string) =>
  endedNeeds.set((all) => all.filter(({ need }) => need.session !== session));

/** What the user had written for a question that ended in this card. */
export function useLeftWords(need: DashboardNeed): LeftWords | undefined {
  const { session } = need;
  const keep = useEffectEvent((left: LeftWords) => {
    closeEndedNeed(session);
    endedNeeds.set((all) => [...all, { need: { ...need, approval: null }, left }]);
  });
  useEffect(() => onWordsLeft(session, (left) => keep(left)), [session]);
  return useStore(endedNeeds, (all) => all.find((one) => one.need.session === session)?.left);
}

interface LeftWordsNoteProps {
  need: DashboardNeed;
  left: LeftWords;
  line: RefObject<HTMLParagraphElement | null>;
  onClose: () => void;
}

/** Says why the user's words were no answer, and leads to the thread that has them now. */
export function LeftWordsNote({ need, left, line, onClose }: LeftWordsNoteProps) {
  const t = useTranslate();
  return (
    <div className="left-words">
      <div className="closable-outcome">
        <p ref={line} className="status failed" role="alert">
          {t(left.maybeSent ? 'thread.maybeSent' : 'thread.answeredElsewhere')}
        </p>
        <Key look="icon" aria-label={t('common.close')} onClick={onClose}>
          <X size="1em" aria-hidden />
        </Key>
      </div>
      <ThreadLink thread={need} className="left-thread">
        <span className="dash-text">{left.words}</span>
        <ChevronRight size="1em" aria-hidden />
      </ThreadLink>
    </div>
  );
}
