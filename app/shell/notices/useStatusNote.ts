import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type ChangeReport, useLateFailure } from '~/lib/async/lateFailure';
import { afterVisible, failureMs } from '~/lib/dom/visibility';
import { dotted } from '~/lib/text';

const noticeClearMs = 6_000;

/** A one-line result of an action. */
export interface StatusNote {
  text: string;
  /** A failure stays until the user has dismissed it, or until something follows it that they have had time to read. */
  failed?: boolean;
  /** What `begin` has returned for the press that failed. Without it, the text says by itself what it is about. */
  report?: ChangeReport;
  /** A follow-up action. */
  act?: { label: string; testId: string; run: () => void };
}

/** Takes a note away that no longer holds, such as a failure of what has worked since. */
export type EndNote = () => void;

export interface StatusNotes {
  note: StatusNote | null;
  /** Shows how something went, or with null that there is nothing to say of it. */
  show: (note: StatusNote | null) => EndNote;
  /** Call it when something begins. What it returns names the press to a user who has left, and takes how it went. */
  begin: ReturnType<typeof useLateFailure>;
  /** The user has read the note. */
  dismiss: () => void;
}

interface Shown {
  latest: StatusNote | null;
  /** The failures that nobody has had time to read, the oldest first. What follows joins them. */
  unread: StatusNote[];
}

const nothing: Shown = { latest: null, unread: [] };

const follow = ({ unread }: Shown, next: StatusNote | null): Shown => ({
  latest: next,
  unread: next?.failed ? [...unread.filter(({ text }) => text !== next.text), next] : unread,
});

const without = ({ latest, unread }: Shown, isOver: (note: StatusNote) => boolean): Shown => ({
  latest: latest && isOver(latest) ? null : latest,
  unread: unread.filter((note) => !isOver(note)),
});

/** All of them in one line, in the order in which they came. */
function joined({ latest, unread }: Shown): StatusNote | null {
  const notes = latest && !latest.failed ? [...unread, latest] : unread;
  if (notes.length < 2) return notes[0] ?? latest;
  return { text: dotted(...notes.map(({ text }) => text)), failed: true, act: notes.findLast(({ act }) => act)?.act };
}

/**
 * A page's single status note. A new one replaces the old, but joins a failure that nobody has had time to read; a success
 * disappears by itself. A failure that comes once the page has gone is told wherever the user is.
 */
export function useStatusNote(first?: string): StatusNotes {
  const [shown, setShown] = useState<Shown>(first ? { ...nothing, latest: { text: first } } : nothing);
  const begin = useLateFailure();
  const common = useRef<ChangeReport>(undefined);
  const open = useEffectEvent(() => {
    // Each text says what it is about.
    common.current = begin('');
  });
  useEffect(() => open(), []);
  const [show] = useState(() => (next: StatusNote | null) => {
    setShown((now) => follow(now, next));
    if (next?.failed) (next.report ?? common.current)?.failed(new Error(next.text));
    return () => setShown((now) => without(now, (note) => note === next));
  });

  const { latest, unread } = shown;
  useEffect(() => {
    if (!latest || latest.failed) return;
    return afterVisible(noticeClearMs, () => setShown((now) => ({ ...now, latest: null })));
  }, [latest]);
  const oldest = unread[0];
  useEffect(() => {
    if (!oldest) return;
    return afterVisible(failureMs, () =>
      setShown((now) => ({ ...now, unread: now.unread.filter((one) => one !== oldest) })),
    );
  }, [oldest]);

  const note = joined(shown);
  const run = () => {
    setShown((now) => without(now, ({ act }) => act === note?.act));
    note?.act?.run();
  };
  return {
    note: note?.act ? { ...note, act: { ...note.act, run } } : note,
    show,
    begin,
    dismiss: () => setShown(nothing),
  };
}
