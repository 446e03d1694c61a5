import { X } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import type { StatusNotes } from '~/shell/notices/useStatusNote';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';

/** The page's one note, or else what is wrong with the thread's connection. */
export function StatusLine({ notes, error }: { notes: StatusNotes; error: string }) {
  const t = useTranslate();
  const { note, show } = notes;
  if (!note && !error) return null;
  return (
    <div className="status-line">
      <Note failed={note ? note.failed : true}>{note ? note.text : error}</Note>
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
          onClick={() => show(null)}
        >
          <X size="1em" aria-hidden="true" />
        </Key>
      )}
    </div>
  );
}
