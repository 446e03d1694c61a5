/*
 * Draws one line that names the agent a chat was copied from, with its host if the record has one,
 * and links to that chat.
 */
import { Link } from 'react-router';
import { threadPath } from '~/core/links/threadLinks';
import { agentLabel } from '~/core/sessions/harnesses';
import { useKnownSession } from '~/core/sessions/rows/knownSessions';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { useTranslate } from '~/i18n/runtime';

/** Links a copied chat to its original. */
export function ConvertedFrom({ from }: { from: NonNullable<SessionRow['converted_from']> }) {
  const t = useTranslate();
  const { session, host } = from;
  // An unknown session and an empty title both fall through to the fixed link words, so the link
  // always has text.
  const title = useKnownSession(session)?.title;
  const agent = agentLabel(from.agent ?? '');
  return (
    <p className="converted-from" data-testid="converted-from">
      {host ? t('thread.continueIn.fromHost', { agent, host }) : t('thread.continueIn.from', { agent })}{' '}
      <Link to={threadPath(session)}>{title || t('thread.continueIn.fromOpen')}</Link>
    </p>
  );
}
