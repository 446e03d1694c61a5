/*
 * Checks that clearing a message box can be undone for a limited time. Each run starts a core,
 * fills a box, remembers its content, clears it and then undoes that, with fake timers standing in
 * for the waiting time. The outcome is read from the box itself and, in the shared helper, from
 * the stored draft too.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';
import type { Box } from '~/core/sessions/drafts/box';

beforeEach(() => void vi.useFakeTimers());

const theirs = { id: 'm1', text: 'When?' };
const mine = { id: 'm2', text: 'At five', edit: true };

/** A box that the user clears, with what they do until they press Undo. */
async function clearAndUndo(target: typeof theirs, doMeanwhile: (box: Box) => void) {
  await startCore(pairedWithBoth());
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const box = boxOf('s');
  const { clearedBox, rememberCleared, undoClear } = await import('./clearedBox');
  const { readDraft } = await import('~/core/sessions/drafts/drafts');
  box.setTarget(target);
  box.write('At six', ['/a.txt']);
  // This copies the box's content, so it must come before the write that empties it.
  rememberCleared('s');
  box.write('');
  doMeanwhile(box);
  const cleared = clearedBox.get();
  if (cleared) undoClear(cleared);
  return { text: box.text(), target: box.target(), draft: readDraft('s').text };
}

test('Undo brings back what was cleared, with its files and purpose, before what has been typed since', async () => {
  const whole = 'At six\n\nShared file: /a.txt';
  expect(await clearAndUndo(theirs, () => {})).toMatchObject({ text: whole, target: theirs });
  // The words of an edit return to the box while the stored draft stays empty.
  expect(await clearAndUndo(mine, () => {})).toEqual({ text: whole, target: mine, draft: '' });

  const writeAnew = (box: Box) => {
    box.setTarget(null);
    // The empty list removes the file from the box, so the `/a.txt` in the result can only come
    // from what was remembered.
    box.write('Bring tea', []);
  };
  const both = 'At six\n\nBring tea\n\nShared file: /a.txt';
  expect(await clearAndUndo(theirs, writeAnew)).toMatchObject({ text: both, target: theirs });
  // After 6,000 ms the memory is gone and nothing is undone. The file remains because clearing
  // wrote only the text.
  expect(await clearAndUndo(theirs, () => vi.advanceTimersByTime(6_000))).toMatchObject({
    text: 'Shared file: /a.txt',
  });
});

test('Undo keeps a photo whose edit is still on its way', async () => {
  await startCore(pairedWithBoth());
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const { pendingFile } = await import('~/core/model/sharedFiles');
  const { clearedBox, rememberCleared, undoClear } = await import('./clearedBox');
  const box = boxOf('s');
  box.write('Look', ['/a.png', '/b.txt']);
  box.attach([pendingFile('page', '1', 'a-edited.png', '/a.png')]);
  // Taken after the edited photo is attached, so the comparison covers the pending file too.
  const before = box.text();
  rememberCleared('s');
  box.write('');
  const cleared = clearedBox.get();
  if (cleared) undoClear(cleared);
  expect(box.text()).toBe(before);
});
