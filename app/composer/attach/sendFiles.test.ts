/*
 * Checks that a box's message waits while an edited photo takes the place of one that is attached,
 * both when storing works and when it fails. A `keep` that settles on demand stands for the
 * upload, so each test decides when and how it ends. Each box has its own draft key, because files
 * on their way are held in module state that outlasts a test.
 */
import { expect, test, vi } from 'vitest';
import { boxOf } from '~/core/sessions/drafts/box';
import { addSend, findSend } from '~/core/thread/sends';
import { incomingOf, moveIncoming, waitForFiles } from './incoming';
import { sendFiles } from './sendFiles';

/** Begins to replace the first photo of a box by an edited one. */
function replaceIn(draftKey: string) {
  const box = boxOf(draftKey);
  box.write('Look', ['/first.png', '/other.png']);
  let [finish, fail] = [(_: string) => {}, (_: Error) => {}];
  const keep = vi.fn(() => new Promise<string>((...settle) => ([finish, fail] = settle)));
  const target = { draftKey, keep, onFiles: vi.fn(), onStatus: vi.fn() };
  const replaced = sendFiles([new File([''], 'edited.png')], target, '/first.png');
  // Both look up `finish` and `fail` only when called, so after a retry has called `keep` again
  // they settle the newer promise.
  return { box, replaced, finish: () => finish('/edited.png'), fail: () => fail(new Error('offline')) };
}

test('a message waits for an edited photo, in the box and after it has left that', async () => {
  const { box, replaced, finish } = replaceIn('s1');
  const ready = waitForFiles('s1');
  finish();
  expect([await ready, await replaced]).toEqual([true, '']);
  expect(box.content().files).toEqual(['/edited.png', '/other.png']);

  const left = replaceIn('s2');
  const id = addSend('s2', { text: left.box.text() }, { fromBox: true });
  moveIncoming('s2', '', id);
  const [waiting] = incomingOf('s2', id);
  left.fail();
  expect([await left.replaced, waiting?.failure]).toEqual(['', 'offline']);
  // The retry must begin before `left.finish()`, as the first promise has been rejected and can't
  // settle again.
  const again = waiting?.finish();
  left.finish();
  expect(await again).toBe(true);
  // The edited photo has to stand at index 0, where the first one was, and not behind
  // `/other.png`.
  expect(findSend('s2', id)?.text).toBe('Look\n\nShared file: /edited.png\nShared file: /other.png');
  expect(left.box.isBlank()).toBe(true);
});

test('an edited photo that could not be stored leaves the first one, and holds the message back', async () => {
  const { box, replaced, fail } = replaceIn('s3');
  const ready = waitForFiles('s3');
  fail();
  expect([await ready, await replaced]).toEqual([false, 'offline']);
  expect(box.content().files).toEqual(['/first.png', '/other.png']);
});
