import { Link } from 'react-router';
import { threadPath } from '~/core/links/threadPath';
import { agentLabel } from '~/core/sessions/harnesses';
import { sessionTitle } from '~/core/sessions/knownSessions';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { useTranslate } from '~/i18n/runtime';

/** Leads from a copied chat to the one that it was copied from. */
export function ConvertedFrom({ from }: { from: NonNullable<SessionRow['converted_from']> }) {
  const t = useTranslate();
  const { session, host } = from;
  const agent = agentLabel(from.agent ?? '');
  return (
    <p className="converted-from" data-testid="converted-from">
      {host ? t('thread.continueIn.fromHost', { agent, host }) : t('thread.continueIn.from', { agent })}{' '}
      <Link to={threadPath(session)}>{sessionTitle(session) || t('thread.continueIn.fromOpen')}</Link>
    </p>
  );
}
