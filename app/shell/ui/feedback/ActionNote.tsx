import type { Action } from '~/lib/async/useAction';
import { Note } from '~/shell/ui/Note';

/** How the last action of a `useAction` went: its error, else its note, else nothing. */
export function ActionNote({ of, testId }: { of: Partial<Pick<Action, 'error' | 'note'>>; testId?: string }) {
  const text = of.error?.message ?? of.note;
  if (!text) return null;
  return (
    <Note failed={of.error !== undefined} testId={testId}>
      {text}
    </Note>
  );
}
