import { useEffect, useState } from 'react';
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

/** A page's single status note. A new one replaces the old, and a success disappears by itself. */
export function useStatusNote(first?: string): StatusNotes {
  const [note, show] = useState<StatusNote | null>(first ? { text: first } : null);
  useEffect(() => {
    if (!note || note.failed) return;
    return afterVisible(noticeClearMs, () => show(null));
  }, [note]);
  return { note, show };
}
