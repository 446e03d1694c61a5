import { X } from 'lucide-react';
import type { SavedDraft } from '~/core/api/conversations/drafts';
import { formatDate, useTranslate } from '~/i18n/runtime';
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
  onOpen: (draft: SavedDraft) => void;
  onDelete: (draft: SavedDraft) => void;
}

/** The section that lists the saved drafts; nothing when there are none. */
export function SavedDraftsList({ drafts, onOpen, onDelete }: SavedDraftsListProps) {
  const t = useTranslate();
  if (!drafts.length) return null;
  const deleteLabel = t('savedDrafts.delete');
  return (
    <section className="saved-drafts" aria-label={t('savedDrafts.title')} data-testid="saved-drafts">
      <h2>{t('savedDrafts.title')}</h2>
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
