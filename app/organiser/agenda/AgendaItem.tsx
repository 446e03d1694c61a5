import { Circle } from 'lucide-react';
import { Link } from 'react-router';
import type { OrgHeading } from '~/core/api/organiser/org';
import { useOrgConfig } from '~/core/org/orgConfig';
import { noteHref } from '~/core/org/orgLinks';
import { canMarkDone } from '~/core/org/orgStates';
import { useTranslate } from '~/i18n/runtime';
import { OrgStateBadge } from '~/shell/controls/OrgStateBadge';
import { Key } from '~/shell/ui/Key';
import './agenda.css';

interface AgendaItemProps {
  item: OrgHeading;
  /** When it is due, in a word or two. */
  when: string;
  onDone: (item: OrgHeading) => void;
}

/** One item of the agenda: a key that marks it done, where that is allowed, and a link to its note. */
export function AgendaItem({ item, when, onDone }: AgendaItemProps) {
  const t = useTranslate();
  const doable = canMarkDone(useOrgConfig(), item);
  const { title } = item;
  return (
    <li className="agenda-item">
      {doable && (
        <Key
          look="icon"
          role="checkbox"
          aria-checked={false}
          title={t('home.markDone')}
          aria-label={t('home.markDoneOf', { title })}
          onClick={() => onDone(item)}
        >
          <Circle size="1em" aria-hidden />
        </Key>
      )}
      <Link to={noteHref(item.path, item.at)}>
        <span className="agenda-title">
          <OrgStateBadge state={item.state} /> {title}
        </span>
        {when && <span className={item.overdue ? 'agenda-when overdue' : 'agenda-when'}>{when}</span>}
      </Link>
    </li>
  );
}
