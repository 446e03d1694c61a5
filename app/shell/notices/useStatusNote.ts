import { useEffect, useState } from 'react';

const noticeClearMs = 6_000;

/** One line that tells how something went. */
export interface StatusNote {
  text: string;
  /** A failure stays until the user has dismissed it. */
  failed?: boolean;
  /** A way on from here. */
  act?: { label: string; testId: string; run: () => void };
}

export interface StatusNotes {
  note: StatusNote | null;
  show: (note: StatusNote | null) => void;
}

/** The page's one note: a new one takes the place of the old, and good news goes by itself. */
export function useStatusNote(first?: string): StatusNotes {
  const [note, show] = useState<StatusNote | null>(first ? { text: first } : null);
  useEffect(() => {
    if (!note || note.failed) return;
    const timer = setTimeout(() => show(null), noticeClearMs);
    return () => clearTimeout(timer);
  }, [note]);
  return { note, show };
}
