import { X } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';

interface StatusNoteLineProps {
  note: StatusNote | null;
  error: string;
  /** Reads the thread again. */
  onRetry: () => void;
  onDismiss: () => void;
}

/** The page's status note, or else the error of the thread's connection, with Retry. */
export function StatusNoteLine({ note, error, onRetry, onDismiss }: StatusNoteLineProps) {
  const t = useTranslate();
  if (!note && !error) return null;
  return (
    <div className="status-note">
      <Note failed={note ? note.failed : true}>{note ? note.text : error}</Note>
      {!note && <Key onClick={onRetry}>{t('common.retry')}</Key>}
      {note?.act && (
        <Key data-testid={note.act.testId} onClick={note.act.run}>
          {note.act.label}
        </Key>
      )}
      {note && (
        <Key
          look="icon"
          data-testid="status-dismiss"
          aria-label={t('common.dismiss')}
          title={t('common.dismiss')}
          onClick={onDismiss}
        >
          <X size="1em" aria-hidden="true" />
        </Key>
      )}
    </div>
  );
}
