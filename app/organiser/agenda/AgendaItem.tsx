import { Circle } from 'lucide-react';
import { Link } from 'react-router';
import { headingHref } from '~/core/net/links/threadLinks';
import { useTranslate } from '~/i18n/runtime';
import { OrgStateBadge } from '~/shell/controls/OrgStateBadge';
import { Toast } from '~/shell/ui/feedback/Toast';
import { Key } from '~/shell/ui/Key';
import { type AgendaEntry, shownTitle } from './orgLists';
import type { MarkDone } from './useAgenda';
import './agenda.css';

interface AgendaItemProps {
  item: AgendaEntry;
  /** When it is due, in a word or two. */
  when: string;
  /** Absent where this client may not mark it done. */
  onDone: ((item: AgendaEntry) => void) | undefined;
}

/** One item of the agenda: a key that marks it done, where that is allowed, and a link to its note. */
export function AgendaItem({ item, when, onDone }: AgendaItemProps) {
  const t = useTranslate();
  const title = shownTitle(item);
  return (
    <li className="agenda-item">
      {onDone && (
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
      <Link to={headingHref(item, item.server)}>
        <span className="agenda-title">
          <OrgStateBadge state={item.state} /> {title}
        </span>
        {when && <span className={item.overdue ? 'agenda-when overdue' : 'agenda-when'}>{when}</span>}
      </Link>
    </li>
  );
}

/** How marking an item done went, with Undo where that is possible. */
export const MarkDoneToast = ({ of: { toast, dismiss }, floating }: { of: MarkDone; floating?: boolean }) =>
  toast && (
    <Toast floating={floating} failed={toast.failed} onUndo={toast.undo} onDismiss={dismiss}>
      {toast.text}
    </Toast>
  );
