import { fetchTargets } from '~/core/sessions/reads/across';
import { useTranslate } from '~/i18n/runtime';
import { useSettings } from '~/settings/page/state/settingsContext';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Note } from '~/shell/ui/Note';
import './device.css';

/** Returns a function that tests the connection to the server. `ConnectionNotes` shows the outcome. */
export function useConnectionTest(): () => void {
  const t = useTranslate();
  const { test } = useSettings();
  return () =>
    void test.run('test', async () => {
      test.setNote(t('settings.checking'));
      const { sessions, places } = await fetchTargets();
      const threads = t('settings.testThreads', { count: sessions.length });
      test.setNote(t('settings.testOk', { threads, places: t('settings.testPlaces', { count: places.length }) }));
    });
}

/** How the last change of a pairing and the last test went. */
export function ConnectionNotes() {
  const { status, test } = useSettings();
  if (!status && !test.note && !test.error) return null;
  return (
    <div className="connection-notes">
      {status && <Note>{status}</Note>}
      <ActionNote of={test} />
    </div>
  );
}
