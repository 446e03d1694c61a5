import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLateFailure } from '~/lib/async/lateFailure';
import { afterVisible } from '~/lib/dom/visibility';

const noticeClearMs = 6_000;

/** A one-line result of an action. */
export interface StatusNote {
  text: string;
  /** A failure stays until the user has dismissed it. */
  failed?: boolean;
  /** A follow-up action. */
  act?: { label: string; testId: string; run: () => void };
}

export interface StatusNotes {
  note: StatusNote | null;
  show: (note: StatusNote | null) => void;
}

/**
 * A page's single status note. A new one replaces the old, and a success disappears by itself. A failure that comes once the
 * page has gone is told wherever the user is.
 */
export function useStatusNote(first?: string): StatusNotes {
  const [note, setNote] = useState<StatusNote | null>(first ? { text: first } : null);
  const begin = useLateFailure();
  const tellLate = useRef<(failure: Error) => void>(undefined);
  const open = useEffectEvent(() => {
    tellLate.current = begin();
  });
  useEffect(() => open(), []);
  const [show] = useState(() => (next: StatusNote | null) => {
    setNote(next);
    if (next?.failed) tellLate.current?.(new Error(next.text));
  });
  useEffect(() => {
    if (!note || note.failed) return;
    return afterVisible(noticeClearMs, () => setNote(null));
  }, [note]);
  return { note, show };
}
