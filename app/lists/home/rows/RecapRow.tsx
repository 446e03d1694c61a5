import { useState } from 'react';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { PlayingMark } from '~/speech/store/PlayingMark';
import { Age, ProjectName, ServerChip, ThreadLink } from './rowParts';

/** A recent thread and where it stands. Its title opens it; its recap unfolds. */
export function RecapRow({ row, now }: { row: SessionRow; now: number }) {
  const t = useTranslate();
  const [expanded, setExpanded] = useState(false);
  const text = row.recap?.text;
  return (
    <li className="dash-recap">
      <div className="dash-line">
        <ThreadLink thread={row} />
        <ProjectName project={row.project} />
        <ServerChip server={row.server} />
        <PlayingMark session={row.session} />
        <span className="dash-end">
          {row.live && <span className="badge waiting">{t('home.live')}</span>}
          {!row.live && row.rested && <span className="badge">{t('home.resting')}</span>}
          <Age at={row.at} now={now} />
        </span>
      </div>
      {text ? (
        <button type="button" className="recap-key" aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
          <span className="dash-text">{text}</span>
        </button>
      ) : (
        <p className="dash-text">{t('home.noRecap')}</p>
      )}
    </li>
  );
}
