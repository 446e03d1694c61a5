import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type ChangeReport, reportsTo, useOutcomes } from '~/lib/async/lateFailure';
import { afterVisible } from '~/lib/dom/visibility';

const usualMs = 6_000;

/** A one-line result of an action. */
export interface StatusNote {
  text: string;
  /** A failure stays until the user has dismissed it, or until something follows it. */
  failed?: boolean;
  /** What `begin` has returned for the press that failed. Without it, the text says by itself what it is about. */
  report?: ChangeReport;
  /** A follow-up action. */
  act?: { label: string; testId: string; run: () => void };
}

export interface StatusNotes {
  note: StatusNote | null;
  /** Shows how something went, or with null that there is nothing to say of it. */
  show: (note: StatusNote | null) => void;
  /** Call it when something begins. What it returns names the press to a user who has left, and takes how it went. */
  begin: ReturnType<typeof reportsTo>;
  /** The user has read the note. */
  dismiss: () => void;
}

/**
 * A page's single status note. A new one replaces the old; a success disappears by itself. A failure that nobody had time to
 * read, or that comes once the page has gone, is told wherever the user is.
 */
export function useStatusNote(first?: string, shownMs = usualMs): StatusNotes {
  const [note, setNote] = useState<StatusNote | null>(first ? { text: first } : null);
  const outcomes = useOutcomes();
  const begin = reportsTo(outcomes);
  const common = useRef<ChangeReport>(undefined);
  const open = useEffectEvent(() => {
    // Each text says what it is about.
    common.current = begin('');
  });
  useEffect(() => open(), []);
  const [show] = useState(() => (next: StatusNote | null) => {
    outcomes.replace();
    setNote(next);
    if (next?.failed) (next.report ?? common.current)?.failed(new Error(next.text));
  });
  useEffect(() => {
    if (note && !note.failed) return afterVisible(shownMs, () => setNote(null));
  }, [note, shownMs]);

  const dismiss = () => setNote(null);
  const act = note?.act;
  const run = () => {
    dismiss();
    act?.run();
  };
  return { note: note && act ? { ...note, act: { ...act, run } } : note, show, begin, dismiss };
}
