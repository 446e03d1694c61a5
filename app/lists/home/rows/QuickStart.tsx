/*
 * Draws the links from `quickStarts` as chips, then two fixed ones: a plain new chat, and a button
 * that leaves the choice of speech output to the parent. The two fixed chips are there even
 * without places or agents.
 */
import { Link } from 'react-router';
import type { Dashboard } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { MailCount } from '~/sessions/spaces/counts';
import { quickStarts } from './quickStarts';

interface QuickStartProps extends Pick<Dashboard, 'places' | 'agents'> {
  onOpenOutput: () => void;
}

/** Chips that start a chat in one of the user's working folders. */
export function QuickStart({ places, agents, onOpenOutput }: QuickStartProps) {
  // The address serves as the key, since it holds both folder and agent: one folder may appear
  // several times, each time with another agent.
  const t = useTranslate();
  return (
    <div className="dash-chips">
      {quickStarts({ places, agents }).map(({ label, to, mail }) => (
        <Link key={to} className="pill" to={to}>
          {label}
          {mail > 0 && <MailCount n={mail} />}
        </Link>
      ))}
      <Link className="pill" to="/new">
        {t('home.quickNewChat')}
      </Link>
      <button type="button" className="pill" onClick={onOpenOutput}>
        {t('home.quickSpeechOutput')}
      </button>
    </div>
  );
}
