import { useEffect, useState } from 'react';
import {
  fetchSessionSettings,
  type SessionSettings,
  saveSessionSettings,
} from '~/core/api/conversations/sessionSettings';
import { errorText } from '~/core/net/apiError';

type Change = Parameters<typeof saveSessionSettings>[1];

/**
 * With which model an agent's session runs and whether it plans first. It is asked anew whenever `enabled` begins.
 * `onFail` is told why a change was refused.
 */
export function useSessionSettings(session: string, enabled: boolean, onFail: (why: string) => void) {
  const [settings, setSettings] = useState<SessionSettings>();
  const [busy, setBusy] = useState<'model' | 'plan'>();

  useEffect(() => {
    if (!enabled) return;
    const left = new AbortController();
    fetchSessionSettings(session, left.signal).then(
      (answer) => answer.can && !left.signal.aborted && setSettings(answer),
      () => {},
    );
    return () => left.abort();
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
