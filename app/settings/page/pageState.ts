import { useState } from 'react';
import { fetchServerPlaces } from '~/core/api/organiser/projects';
import { baseKeyOf, currentServerBase, storedServerBase } from '~/core/pairing/serverBase';
import { fetchTargets } from '~/core/sessions/reads/across';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import type { Edits } from '~/settings/media/personalFields';
import { requestOrder } from './requestOrder';

/** What the user has typed or begun in a section. It lasts as long as the page, also while another group shows. */
export function usePageState() {
  return {
    typedAddress: useState(storedServerBase),
    tipsWereReset: useState(false),
    catchUp: useAction(),
    /** The name of the assistant for which the connector link was copied. */
    copiedFor: useState<string>(),
    personalEdits: useState<Edits>({}),
    personalOrder: useState(requestOrder)[0],
    /** The address pasted for the speaker's sign-in; undefined until one has been started. */
    speakerAddress: useState<string>(),
  };
}

export type PageState = ReturnType<typeof usePageState>;

/** How the last change of a pairing or of the server address went, and the last test of the connection. */
export function useConnectionNotes() {
  const t = useTranslate();
  const [status, setStatus] = useState('');
  const [testedAt, setTestedAt] = useState<number>();
  const test = useLoad(testedAt === undefined ? null : [testedAt], async (signal) => {
    const at = currentServerBase();
    // Fails if that server does, while the lists also come from the others.
    const places = await fetchServerPlaces(at, signal);
    const { sessions } = await fetchTargets(signal);
    const own = sessions.filter(({ server }) => !server || baseKeyOf(server.base) === baseKeyOf(at));
    const threads = t('settings.testThreads', { count: own.length });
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
