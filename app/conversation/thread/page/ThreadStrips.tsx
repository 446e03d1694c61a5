import { Link } from 'react-router';
import { threadPath } from '~/core/links/threadLinks';
import { useTranslate } from '~/i18n/runtime';
import { quotaPauseText } from '~/sessions/stateTexts';
import { LazyDelegateStrip, LazyFindBar } from './lazyPageParts';
import { MoveStrip } from './MoveStrip';
import { useLiveField, useThreadPage } from './pageContext';

interface ThreadStripsProps {
  /** How often the user has asked for the find bar since it opened; 0 while it is closed. */
  finds: number;
}

/** The strips under the header: who answers, a handoff, a move, a usage limit, and the find bar. */
export function ThreadStrips({ finds }: ThreadStripsProps) {
  const t = useTranslate();
  const { session, row, sealed, delegation, setFinding, goTo } = useThreadPage();
  const handedTo = useLiveField('handedTo') ?? row?.handed_to;
  const quota = useLiveField('quota');
  return (
    <>
      {delegation.active && <LazyDelegateStrip />}
      {handedTo && (
        <div className="thread-strip" role="status">
          <span>{t('thread.handedOff')}</span>
          <Link className="key quiet" to={threadPath(handedTo)}>
            {t('thread.openHandoff')}
          </Link>
        </div>
      )}
      <MoveStrip />
      {quota && (
        <div className="thread-strip" role="status">
          <span>{quotaPauseText(t, quota)}</span>
        </div>
      )}
      {finds > 0 && !sealed && (
        <LazyFindBar
          session={session}
          asked={finds}
          onGo={({ message, at }, terms) => void goTo(message, at, terms)}
          onClose={() => setFinding(false)}
        />
      )}
    </>
  );
}
