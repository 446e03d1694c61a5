/*
 * Drives the screen modules against a fake shell and checks the requests they send and the events
 * they accept. The modules are imported after the fake is installed, as they register their
 * plugins while loading. They keep their last mirrored state between calls, so the order of the
 * setters decides what counts as a change.
 */
import { expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';

const shell = installFakeShell({
  Screen: { header: {}, caption: {}, choices: {}, player: {}, blackContext: {}, mic: {}, buzz: {} },
});
const { setBlackContext } = await import('./blackScreen');
const { captionCaretOf, setNativeCaption, setNativeCaptionCount } = await import('./caption');
const { setNativeChoices } = await import('./caption');
const { setNativeHeader, setNativeMicOn } = await import('./header');
const { onPlayerSeek, setPlayerCard } = await import('./playerCard');
const { setBuzzOn } = await import('~/core/native/haptics');

/** What was sent to the shell since the last call, once pending calls have settled. */
async function sent(method: string) {
  await new Promise((arrived) => setTimeout(arrived));
  // Empties the whole log, including calls to other methods, so a second query straight afterwards
  // finds nothing.
  const requests = shell.calls.splice(0).filter(([name]) => name === `Screen.${method}`);
  return requests.map(([, request]) => request);
}

test('only changes are mirrored', async () => {
  // The first two titles both come down to the same 120 letters once trimmed and cut, so they make
  // one request.
  for (const title of ['a'.repeat(130), ` ${'a'.repeat(120)}b`, 'Garden', 'Garden']) setNativeHeader(title);
  expect(await sent('header')).toEqual([{ text: 'a'.repeat(120) }, { text: 'Garden' }]);

  const context = { speaking: true, following: false, detached: false, voiceSent: false, busy: false };
  setBlackContext({ ...context, scrolledAgo: 100 }, 5_000);
  // Only the age of the scroll differs here, not its time of 5,000, so nothing is sent.
  setBlackContext({ ...context, scrolledAgo: 1_100 }, 5_000);
  setBlackContext({ ...context, scrolledAgo: 0 }, 6_200);
  expect(await sent('blackContext')).toMatchObject([{ scrolledAgo: 100 }, { scrolledAgo: 0 }]);

  const card = { live: true, title: ' Garden ', time: '0:01', speed: '', normal: true, keep: -1, marks: [1 / 3] };
  // Progress moves in steps of 1/200: 0.501 rounds back to 0.5, 0.506 becomes 0.505, and a
  // negative value becomes -1.
  for (const progress of [0.5, 0.501, 0.506, -3]) setPlayerCard({ ...card, progress });
  expect(await sent('player')).toMatchObject([
    { title: 'Garden', words: '', progress: 0.5, marks: [0.3333] },
    { progress: 0.505 },
    { progress: -1 },
  ]);
});

test('the caption shows whole words from the end, and a tap finds its place in the text', async () => {
  const whole = 'x'.repeat(110);
  // At 112 characters this is two over the limit. The cut falls on the space, so the tail starts
  // at offset 3.
  const cut = `ab ${'x'.repeat(109)}`;
  setNativeCaption(whole);
  // 2.6 rounds to 3, which makes the next call no change. The count outlives a new text but is
  // reset by an empty one.
  setNativeCaptionCount(2.6);
  setNativeCaptionCount(3);
  setNativeCaption(cut);
  setNativeCaption('');
  const tail = `…${'x'.repeat(109)}`;
  expect(await sent('caption')).toEqual([
    { text: whole, count: 0 },
    { text: whole, count: 3 },
    { text: tail, count: 3 },
    { text: '', count: 0 },
  ]);
  // The ellipsis takes up one place in the tail, so offset 5 maps to 3 + 4 = 7. Offsets past the
  // end or below zero give the end of the text.
  const carets = [0, 1, 5, 500, -1].map((offset) => captionCaretOf(cut, tail, offset));
  expect(carets).toEqual([3, 3, 7, cut.length, cut.length]);
  expect(captionCaretOf('ab', 'older', 1)).toBe(2);
});

test('a screen clears only its own choices', async () => {
  setNativeChoices(['Yes', 'No'], 'question');
  // The new owner takes over the choices, so the empty list from the previous one is ignored.
  setNativeChoices(['Later'], 'chips');
  setNativeChoices([], 'question');
  expect(await sent('choices')).toEqual([{ items: ['Yes', 'No'] }, { items: ['Later'] }]);
  setNativeChoices([], 'chips');
  expect(await sent('choices')).toEqual([{ items: [] }]);
});

test('a drag position is clamped', async () => {
  const sought = vi.fn();
  onPlayerSeek(sought);
  await expect.poll(() => shell.listening('Screen', 'playerSeek')).toBe(1);
  // Text such as '0.4' is read as a number, and a missing phase counts as a move. A move to 1.5
  // and an end without a place are dropped, while a cancel without one reports 0.
  const drags = [
    { at: '0.4' },
    { at: 1.5, phase: 'move' },
    { at: 1, phase: 'end' },
    { phase: 'end' },
    { phase: 'cancel' },
  ];
  for (const drag of drags) shell.fire('Screen', 'playerSeek', drag);
  expect(sought.mock.calls).toEqual([
    [0.4, 'move'],
    [1, 'end'],
    [0, 'cancel'],
  ]);
});

test('the phone buzzes when the mic opens, unless the user wants no buzzing', async () => {
  for (const on of [true, true, false]) setNativeMicOn(on);
  expect(await sent('buzz')).toEqual([{ kind: 'mic' }]);
  setBuzzOn(false);
  // The mic was last mirrored as closed, so this is a real change, and only the setting keeps the
  // phone from buzzing.
  setNativeMicOn(true);
  expect(await sent('buzz')).toEqual([]);
  expect(localStorage.getItem('mivora.buzz')).toBe('0');
  setBuzzOn(true);
  expect(localStorage.getItem('mivora.buzz')).toBeNull();
});
