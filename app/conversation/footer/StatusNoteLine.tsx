/*
 * Shows one line of status with the keys that fit it. A note takes precedence over the connection
 * error: while there is one, the error, Retry and the pairing link stay hidden. Nothing is stored
 * here, so the parent supplies the texts and reacts to the keys.
 */
import { X } from 'lucide-react';
import { Link } from 'react-router';
import { withQuery } from '~/core/net/call';
import { useTranslate } from '~/i18n/runtime';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';

interface StatusNoteLineProps {
  note: StatusNote | null;
  /**
   * Counts only while `note` is null; an empty string is the same as no error.
   */
  error?: string;
  /** The server, if it has unpaired this device. */
  unpairedFrom?: string;
  /** Reads the thread again. */
  onRetry?: () => void;
  /**
   * Called from a note's dismiss key. An error has no such key and stays until the parent drops
   * it.
   */
  onDismiss: () => void;
}

/** The page's status note, or else the error of the thread's connection, with Retry. */
export function StatusNoteLine({ note, error, unpairedFrom, onRetry, onDismiss }: StatusNoteLineProps) {
  const t = useTranslate();
  if (!note && !error) return null;
  return (
    <div className="status-note">
      <Note failed={note ? note.failed : true}>{note ? note.text : error}</Note>
      {!note && <Key onClick={onRetry}>{t('common.retry')}</Key>}
      {!note && unpairedFrom && (
        <Link className="key" to={withQuery('/pairing', { server: unpairedFrom })}>
          {t('settings.pairAgain')}
        </Link>
      )}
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
