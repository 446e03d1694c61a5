import { useState } from 'react';
import { fetchTargets } from '~/core/sessions/reads/across';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';

/** How the last change of a pairing or of the server address went, and the last test of the connection. */
export function useConnectionNotes() {
  const t = useTranslate();
  const [status, setStatus] = useState('');
  const [testedAt, setTestedAt] = useState<number>();
  const test = useLoad(testedAt === undefined ? null : [testedAt], async (signal) => {
    const { sessions, places } = await fetchTargets(signal);
    const threads = t('settings.testThreads', { count: sessions.length });
    return t('settings.testOk', { threads, places: t('settings.testPlaces', { count: places.length }) });
  });
  return {
    status,
    test,
    /** Also ends the last test, which may have been of another server. */
    setStatus(text: string) {
      setStatus(text);
      setTestedAt(undefined);
    },
    startTest: () => setTestedAt(Date.now()),
  };
}

export type ConnectionNotes = ReturnType<typeof useConnectionNotes>;
