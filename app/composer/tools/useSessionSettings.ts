import { useEffect, useState } from 'react';
import {
  fetchSessionSettings,
  type SessionSettings,
  saveSessionSettings,
} from '~/core/api/conversations/sessionSettings';
import { errorText } from '~/core/net/apiError';

type Change = Parameters<typeof saveSessionSettings>[1];

/**
 * A session's model and plan mode, fetched again whenever `enabled` turns true. `onFail` gets the message of a failed
 * change.
 */
export function useSessionSettings(session: string, enabled: boolean, onFail: (why: string) => void) {
  const [settings, setSettings] = useState<SessionSettings>();
  const [busy, setBusy] = useState<'model' | 'plan'>();

  useEffect(() => {
    if (!enabled) return;
    const request = new AbortController();
    fetchSessionSettings(session, request.signal).then(
      (answer) => answer.can && !request.signal.aborted && setSettings(answer),
      () => {},
    );
    return () => request.abort();
  }, [session, enabled]);

  const change = async (what: Change): Promise<void> => {
    setBusy('model' in what ? 'model' : 'plan');
    try {
      const answer = await saveSessionSettings(session, what);
      if (answer.can) setSettings(answer);
    } catch (error) {
      onFail(errorText(error));
    }
    setBusy(undefined);
  };
  return { settings, busy, change };
}
