import { useLayoutEffect } from 'react';
import { flushSync } from 'react-dom';
import { afterEach, expect, test, vi } from 'vitest';
import { failureMs } from '~/lib/dom/visibility';
import { render } from '~/shell/ui/render';
import { type StatusNote, type StatusNotes, useStatusNote } from './useStatusNote';

afterEach(() => vi.useRealTimers());

let notes: StatusNotes;
function Line() {
  const now = useStatusNote();
  useLayoutEffect(() => {
    notes = now;
  });
  return null;
}
function show(note: StatusNote | null): string | undefined {
  flushSync(() => notes.show(note));
  return notes.note?.text;
}

test('a failure stays until it could be read, whatever follows it', async () => {
  await render(<Line />);
  vi.useFakeTimers();
  const refusal = { text: 'Not stopped', failed: true };
  expect([refusal, null, { text: 'Renamed' }].map(show)).toEqual([
    'Not stopped',
    'Not stopped',
    'Not stopped · Renamed',
  ]);
  const undo = { text: 'Discarded', act: { label: 'Undo', testId: 'undo', run: () => notes.show(null) } };
  expect(show(undo)).toBe('Not stopped · Discarded');
  flushSync(() => notes.note?.act?.run());
  expect(notes.note?.text).toBe('Not stopped');
  flushSync(() => notes.dismiss());
  expect(notes.note).toBeNull();

  expect([refusal, null].map(show)).toEqual(['Not stopped', 'Not stopped']);
  flushSync(() => vi.advanceTimersByTime(failureMs));
  expect(notes.note).toBeNull();
  // Without a successor it stays.
  show(refusal);
  flushSync(() => vi.advanceTimersByTime(failureMs));
  expect([notes.note?.text, show(null)]).toEqual(['Not stopped', undefined]);
});
