import { X } from 'lucide-react';
import type { ComponentProps } from 'react';
import type { SavedDraft } from '~/core/api/conversations/drafts';
import { hasNoAnswer } from '~/core/net/apiError';
import { formatDate, useTranslate } from '~/i18n/runtime';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { Key } from '~/shell/ui/Key';
import './savedDrafts.css';

/** The time for a draft of today, otherwise its day and month. */
function draftTimeLabel(seconds: number): string {
  const at = new Date(seconds * 1_000);
  const isToday = at.toDateString() === new Date().toDateString();
  return formatDate(at, isToday ? { hour: 'numeric', minute: '2-digit' } : { day: 'numeric', month: 'short' });
}

interface SavedDraftsListProps {
  drafts: SavedDraft[];
  /** How they were read: a failure shows, with Retry. */
  load: ComponentProps<typeof Unanswered>['loads'][number];
  onOpen: (draft: SavedDraft) => void;
  onDelete: (draft: SavedDraft) => void;
}

/** The section that lists the saved drafts; nothing when there are none, unless they could not be read. */
export function SavedDraftsList({ drafts, load, onOpen, onDelete }: SavedDraftsListProps) {
  const t = useTranslate();
  if (!drafts.length && !hasNoAnswer(load)) return null;
  const deleteLabel = t('savedDrafts.delete');
  return (
    <section className="saved-drafts" aria-label={t('savedDrafts.title')} data-testid="saved-drafts">
      <h2>{t('savedDrafts.title')}</h2>
      <Unanswered loads={[load]} />
      <ul>
        {drafts.map((draft) => (
          <li key={draft.id}>
            <button type="button" className="saved-draft" data-testid="saved-draft" onClick={() => onOpen(draft)}>
              <strong>{draft.title || t('savedDrafts.untitled')}</strong>
              <small>{draftTimeLabel(draft.at)}</small>
              <span>{draft.text}</span>
            </button>
            <Key look="icon" aria-label={deleteLabel} title={deleteLabel} onClick={() => onDelete(draft)}>
              <X size="1em" aria-hidden />
            </Key>
          </li>
        ))}
      </ul>
    </section>
  );
}
