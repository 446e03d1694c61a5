/*
 * Checks which requests heard marks and their undo send, when an undo is offered, and who is told
 * of a refusal. Each test starts the core with two paired servers and one canned answer, and only
 * then imports the marks module. The error places are mocked, so a failure ends in a spy.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

/**
 * The mock factory is moved above the imports, so the spies it uses have to be hoisted with it.
 */
const { begin, tellLate } = vi.hoisted(() => {
  const tellLate = vi.fn();
  return { tellLate, begin: vi.fn((_tried: string) => ({ worked() {}, failed: tellLate })) };
});
vi.mock('./shownErrors', () => ({ errorPlaces: () => ({ begin }) }));

afterEach(() => void vi.useRealTimers());

/**
 * Requests without a body are left out, so the tests compare only commands, in the order they were
 * sent.
 */
async function start(answer: object) {
  const { sent } = await startCore(pairedWithBoth(), () => answer);
  const requests = () => sent.flatMap(({ to, body }) => (body ? [[to, body]] : []));
  return { requests, ...(await import('./heardMarks')) };
}

// The server reports only 8 as marked, so undoing the unheard mark of 8 and 9 sends 8 alone. The
// empty list sends nothing.
test('every mark and its undo go to the server that owns the ids', async () => {
  const marks = await start({ undo: true, marked: [8] });
  const { setSpeechServer } = await import('~/core/net/routing/pinnedServers');
  await marks.markHeard([7], undefined, other);
  await marks.undoLastMark();
  setSpeechServer(other);
  await marks.markNowHeard();
  await marks.markUnheard([8, 9], undefined, other, 'a');
  await marks.undoLastMark();
  await marks.markHeard([], undefined, other);
  await marks.markAllHeard();
  expect(marks.requests()).toEqual([
    [other, { ids: [7] }],
    [other, { undo: true }],
    [other, { now: true }],
    [other, { ids: [8, 9], unheard: true }],
    [other, { ids: [8] }],
    [home, { all: true }],
    [other, { all: true }],
  ]);
});

test('a reply that the user marks unheard stays so, though they go on seeing it', async () => {
  const { markUnheard } = await start({});
  const { isAskedFor } = await import('./playUnheard');
  expect(isAskedFor('a', 1)).toBe(false);
  await markUnheard([8], undefined, home, 'a');
  expect(isAskedFor('a', 1)).toBe(true);
});

// Changing `answer` changes what later marks get. The third mark comes 4 s after the second and
// must cancel its timer, which would otherwise close the toast 2 s later.
test('undo is offered only when the server can, for 6 s after the newest mark', async () => {
  const answer = { undo: false };
  const { heardUndo, markAllHeard } = await start(answer);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await markAllHeard();
  expect(heardUndo.get()).toBeNull();
  answer.undo = true;
  await markAllHeard();
  vi.advanceTimersByTime(4_000);
  await markAllHeard();
  vi.advanceTimersByTime(5_999);
  expect(heardUndo.get()).not.toBeNull();
  vi.advanceTimersByTime(1);
  expect(heardUndo.get()).toBeNull();
});

test('a refused mark is also told to who has gone on to a page without a player', async () => {
  const { markSessionHeard } = await start(Response.json({ error: 'Gone' }, { status: 500 }));
  await markSessionHeard('boat');
  expect(begin).toHaveBeenLastCalledWith('Mark heard');
  expect(tellLate).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ message: 'Gone' }));
});
