/*
 * Shows up to two notes, one for the pairing status and one for the connection test, and nothing
 * while both are empty.
 */
import { useTranslate } from '~/i18n/runtime';
import { useSettings } from '~/settings/page/state/settingsContext';
import { Note } from '~/shell/ui/Note';
import './device.css';

/** How the last change of a pairing and the last test went. */
export function ConnectionNotes() {
  const t = useTranslate();
  const { status, test } = useSettings();
  // An error wins over a running test, and a running test over the last result.
  const outcome = test.error?.message ?? (test.loading ? t('settings.checking') : test.data);
  if (!status && !outcome) return null;
  return (
    <div className="connection-notes">
      {status && <Note>{status}</Note>}
      {outcome && <Note failed={test.error !== undefined}>{outcome}</Note>}
    </div>
  );
}
