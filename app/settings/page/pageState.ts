import { useState } from 'react';
import { currentServerBase } from '~/core/servers/serverBase';
import { requests } from '~/core/sessions/reads/across';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import type { Edits } from '~/settings/media/personalFields';
import { requestOrder } from './requestOrder';

/** What the user has typed or begun in a section. It lasts as long as the page, also while another group shows. */
export function usePageState() {
  return {
    /** The new address for the server that is current at `inUse`. */
    typedAddress: useState<{ inUse: string; text: string }>(),
    catchUp: useAction({ quiet: true }),
    /** What was typed under “About you” and not saved. */
    personalEdits: useState<Edits>({}),
    personalOrder: useState(requestOrder)[0],
    /** Whether the lists of choices there show more than what is chosen. */
    allChoices: useState(false),
    /** The address pasted for the speaker's sign-in; undefined until one has been started. */
    speakerAddress: useState<string>(),
    /** The name of the assistant for which the connector's link was copied. */
    connectedAssistant: useState<string>(),
  };
}

export type PageState = ReturnType<typeof usePageState>;

/** How the last change of a pairing or of the server address went, and the last test of the connection. */
export function useConnectionNotes() {
  const t = useTranslate();
  const [status, setStatus] = useState('');
  const [tested, setTested] = useState<{ server: string; time: number }>();
  const test = useLoad(tested ? [tested.time] : null, async () => {
    const { sessions, places } = await requests.targets(tested?.server ?? '');
    const threads = t('settings.testThreads', { count: sessions.length });
    return t('settings.testOk', { threads, places: t('settings.testPlaces', { count: places.length }) });
  });
  return {
    status,
    test,
    /** Also ends the last test, which may have been of another server. */
    setStatus(text: string) {
      setStatus(text);
      setTested(undefined);
    },
    startTest: () => setTested({ server: currentServerBase(), time: Date.now() }),
  };
}

export type ConnectionNotes = ReturnType<typeof useConnectionNotes>;
