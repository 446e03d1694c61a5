import { expect, test, vi } from 'vitest';
import { ListActions } from './ListActions';

const archive = vi.hoisted(() => vi.fn());
vi.mock('~/core/sessions/actions', () => ({ sessionActions: { archive } }));
vi.mock('~/speech/store/heard/heardMarks', () => ({}));

test('of two overlapping actions, the success of one does not hide why the other failed', async () => {
  const actions = new ListActions(() => {});
  const ends: ((ok: boolean) => void)[] = [];
  archive.mockImplementation(
    (session) =>
      new Promise((end) => ends.push((ok) => end({ ok, message: `${session} ${ok ? 'archived' : 'refused'}` }))),
  );
  const swipes = ['a', 'b'].map((session) => actions.swipeArchive(session, true));
  ends[0]?.(false);
  await swipes[0];
  ends[1]?.(true);
  await swipes[1];
  expect(actions.toast.get()).toEqual({ text: 'a refused', failed: true });

  const next = actions.swipeArchive('c', true);
  expect(actions.toast.get()).toBeUndefined();
  ends[2]?.(true);
  await next;
  expect(actions.toast.get()?.text).toBe('c archived');
});
