import type { Action } from '~/lib/async/useAction';
import { revealOpened } from '~/lib/dom/layout';
import { Note } from '~/shell/ui/Note';

/** The keyboard leaves a sheet little room. A page stays where the reader is, and so does a sheet that shows the line. */
function revealInSheet(line: Element | null): void {
  if (!line?.closest('[role="dialog"]')) return;
  const { left, width, bottom } = line.getBoundingClientRect();
  if (!line.contains(document.elementFromPoint(left + width / 2, bottom - 2))) revealOpened(line);
}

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
