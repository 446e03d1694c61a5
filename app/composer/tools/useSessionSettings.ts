/*
 * Loads a session's settings and saves changes to them. Fetches and saves share one counter of
 * changes, and an answer is taken only if no newer change has begun since its request. A failed
 * save becomes a note and leaves the settings as they were.
 */
import { useEffect, useRef, useState } from 'react';
import {
  fetchSessionSettings,
  type SessionSettings,
  saveSessionSettings,
} from '~/core/api/conversations/sessionSettings';
import { errorText } from '~/core/model/apiError';
import { askUntilAnswered } from '~/lib/async/worthRetry';
import type { StatusNote } from '~/shell/notices/useStatusNote';

type Change = Parameters<typeof saveSessionSettings>[1];

/** A session's model and plan mode, fetched again whenever `enabled` turns true. */
export function useSessionSettings(session: string, enabled: boolean, showNote: (note: StatusNote | null) => void) {
  const [settings, setSettings] = useState<SessionSettings>();
  const [busy, setBusy] = useState<'model' | 'plan'>();
  /** Counts the changes: an answer from before the newest one is out of date. */
  const changes = useRef(0);

  useEffect(() => {
    if (!enabled) return;
    let before = 0;
    const ask = (signal: AbortSignal) => {
      // Read at each call, so that an attempt begun after a change is measured against that
      // change.
      before = changes.current;
      return fetchSessionSettings(session, signal);
    };
    return askUntilAnswered(ask, (answer) => {
      if (answer.can && before === changes.current) setSettings(answer);
    });
  }, [session, enabled]);

  const change = async (what: Change): Promise<void> => {
    changes.current += 1;
    const turn = changes.current;
    showNote(null);
    setBusy('model' in what ? 'model' : 'plan');
    try {
      const answer = await saveSessionSettings(session, what);
      if (answer.can && turn === changes.current) setSettings(answer);
    } catch (error) {
      showNote({ text: errorText(error), failed: true });
    }
    // With two changes in a row, the end of the first leaves `busy` alone, because the second is
    // still being saved.
    if (turn === changes.current) setBusy(undefined);
  };
  return { settings, busy, change };
}
