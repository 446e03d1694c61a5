import { beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

beforeEach(() => void vi.useFakeTimers());

const theirs = { id: 'm1', text: 'When?' };
const mine = { id: 'm2', text: 'At five', edit: true };

/** A box that the user clears, with what they do until they press Undo. */
async function clearAndUndo(target: typeof theirs, doMeanwhile: (box: typeof import('~/core/thread/sends')) => void) {
  await startCore(pairedWithBoth());
  const box = await import('~/core/thread/sends');
  const { clearedBox, rememberCleared, undoClear } = await import('./clearedBox');
  const { readDraft } = await import('~/core/sessions/drafts/drafts');
  box.setBoxTarget('s', target);
  box.writeBox('s', 'At six\n\nShared file: /a.txt');
  rememberCleared('s');
  box.writeBox('s', 'Shared file: /a.txt');
  doMeanwhile(box);
  const cleared = clearedBox.get();
  if (cleared) undoClear(cleared);
  return { text: box.boxText('s'), target: box.boxTarget(readDraft('s')), draft: readDraft('s').text };
}

test('Undo brings back what was cleared, with its files and purpose, before what has been typed since', async () => {
  const whole = 'At six\n\nShared file: /a.txt';
  expect(await clearAndUndo(theirs, () => {})).toMatchObject({ text: whole, target: theirs });
  expect(await clearAndUndo(mine, () => {})).toEqual({ text: whole, target: mine, draft: '' });

  const writeAnew = ({ setBoxTarget, writeBox }: typeof import('~/core/thread/sends')) => {
    setBoxTarget('s', null);
    writeBox('s', 'Bring tea');
  };
  const both = 'At six\n\nBring tea\n\nShared file: /a.txt';
  expect(await clearAndUndo(theirs, writeAnew)).toMatchObject({ text: both, target: theirs });
  expect(await clearAndUndo(theirs, () => vi.advanceTimersByTime(6_000))).toMatchObject({
    text: 'Shared file: /a.txt',
  });
});
