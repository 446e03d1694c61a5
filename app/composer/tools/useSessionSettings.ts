import { useEffect, useRef, useState } from 'react';
import {
  fetchSessionSettings,
  type SessionSettings,
  saveSessionSettings,
} from '~/core/api/conversations/sessionSettings';
import { errorText } from '~/core/net/apiError';
import type { EndNote } from '~/shell/notices/useStatusNote';

type Change = Parameters<typeof saveSessionSettings>[1];

/**
 * A session's model and plan mode, fetched again whenever `enabled` turns true. `onFail` tells of a failed change, which the
 * next one ends.
 */
export function useSessionSettings(session: string, enabled: boolean, onFail: (why: string) => EndNote) {
  const [settings, setSettings] = useState<SessionSettings>();
  const [busy, setBusy] = useState<'model' | 'plan'>();
  /** Counts the changes: an answer from before the newest one is out of date. */
  const changes = useRef(0);
  const endFailure = useRef<EndNote>(undefined);

  useEffect(() => {
    if (!enabled) return;
    const request = new AbortController();
    const before = changes.current;
    const isCurrent = () => !request.signal.aborted && before === changes.current;
    fetchSessionSettings(session, request.signal).then(
      (answer) => answer.can && isCurrent() && setSettings(answer),
      () => {},
    );
    return () => request.abort();
  }, [session, enabled]);

  const change = async (what: Change): Promise<void> => {
    changes.current += 1;
    const turn = changes.current;
    endFailure.current?.();
    setBusy('model' in what ? 'model' : 'plan');
    try {
      const answer = await saveSessionSettings(session, what);
      if (answer.can && turn === changes.current) setSettings(answer);
    } catch (error) {
      endFailure.current = onFail(errorText(error));
    }
    if (turn === changes.current) setBusy(undefined);
  };
  return { settings, busy, change };
}
