import { Link } from 'react-router';
import { threadPath } from '~/core/links/threadPath';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { formatAge } from '~/i18n/formatAge';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useNow } from '~/lib/clock';
import { own } from '~/lib/data/records';

const stateTexts: Record<string, TextKey> = {
  approval: 'threads.stateApproval',
  working: 'threads.stateWorking',
  waiting: 'threads.stateWaiting',
};

/** One conversation: what it is called, how it stands, and what happened last. A press opens it. */
export function ConversationRow({ row, state }: { row: SessionRow; state?: string }) {
  const t = useTranslate();
  const now = useNow(60);
  const { session, live, at } = row;
  const title = row.sealed ? t('threads.sealedTitle') : row.title || session.slice(0, 8);
  const recap = row.sealed ? '' : row.recap?.text;
  // It becomes a class: a word that no list knows could be the name of anything.
  const running = state && own(stateTexts, state) ? state : 'live';
  const mark = live ? running : 'shelved';
  return (
    <li>
      <Link className="thread-row" to={threadPath(session)} state={{ title }}>
        <span className={`dot ${mark}`} />
        <span className="title">{title}</span>
        <span className="row-end">
          {live && <span className={`state ${mark}`}>{t(own(stateTexts, mark) ?? 'threads.live')}</span>}
          {at ? formatAge(t, now - at) : null}
        </span>
        {recap && <span className="recap">{recap}</span>}
      </Link>
    </li>
  );
}
