import type { Action } from '~/lib/async/useAction';
import { revealOpened } from '~/lib/dom/layout';
import { Note } from '~/shell/ui/Note';

/** The keyboard leaves a sheet little room. A page stays where the reader is. */
const revealInSheet = (line: Element | null) => {
  if (line?.closest('[role="dialog"]')) revealOpened(line);
};

/** How the last action of a `useAction` went: its error, else its note, else nothing. */
export function ActionNote({ of, testId }: { of: Partial<Pick<Action, 'error' | 'note'>>; testId?: string }) {
  const text = of.error?.message ?? of.note;
  if (!text) return null;
  return (
    <Note ref={of.error && revealInSheet} failed={of.error !== undefined} testId={testId}>
      {text}
    </Note>
  );
}
