/*
 * Drives `useStatusNote` through a component that renders nothing and hands the hook's current
 * value to the module variable `notes`. `show` flushes React synchronously, so each assertion sees
 * the state after the call. Fake timers then tell apart notes that expire from failures that stay.
 */
import { useLayoutEffect } from 'react';
import { flushSync } from 'react-dom';
import { afterEach, expect, test, vi } from 'vitest';
import { setLateFailures } from '~/lib/async/lateFailure';
import { render } from '~/shell/ui/render';
import { type StatusNote, type StatusNotes, useStatusNote } from './useStatusNote';

afterEach(() => vi.useRealTimers());

let notes: StatusNotes;
function Line() {
  const now = useStatusNote();
  // Without a dependency list this runs after every commit, so `notes` never lags behind the last
  // render.
  useLayoutEffect(() => {
    notes = now;
  });
  return null;
}
function show(note: StatusNote | null): string | undefined {
  flushSync(() => notes.show(note));
  return notes.note?.text;
}

test('a note replaces the last one, and a failure that nobody had time to read is told elsewhere', async () => {
  const tell = vi.fn();
  setLateFailures({ tell, retried() {} });
  await render(<Line />);
  vi.useFakeTimers();
  const told = () => tell.mock.calls.map(([{ message }]) => message);
  const refusal = { text: 'Not stopped', failed: true };
  const undo = { text: 'Discarded', act: { label: 'Undo', testId: 'undo', run: () => notes.show(null) } };
  expect([refusal, undo].map(show)).toEqual(['Not stopped', 'Discarded']);
  // The refusal was replaced with no time passed, so it was passed on; the plain note was not.
  expect(told()).toEqual(['Not stopped']);
  flushSync(() => notes.note?.act?.run());
  expect(notes.note).toBeNull();

  show(refusal);
  // A failure outlasts a whole minute, whereas the plain note below is gone after six seconds.
  flushSync(() => vi.advanceTimersByTime(60_000));
  expect(notes.note?.text).toBe('Not stopped');
  show({ text: 'Renamed' });
  flushSync(() => vi.advanceTimersByTime(6_000));
  // Still a single entry: the second refusal had stood for a minute before it was replaced.
  expect([notes.note, told()]).toEqual([null, ['Not stopped']]);
});
