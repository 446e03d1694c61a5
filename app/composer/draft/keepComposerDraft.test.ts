/*
 * Tests the composer's draft keeping together with the real core, with only storage and the server
 * simulated. `open` starts a core, connects a fresh composer to the session's box and returns both
 * ends: the text and files on screen, and the stored draft and pushes behind them. Changes then
 * come from typing, from the handle, from the box or from the server's copy, and fake time must be
 * advanced before requests and delayed pushes can finish.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

/** The modules of earlier tests still follow their own. */
let session = '';
beforeEach(() => {
  vi.useFakeTimers();
  session = crypto.randomUUID();
});

const draftKey = () => `mivora.chat.draft.${session}`;
const stored = (text: string, at: number) => JSON.stringify({ text, at });

/** An open composer, whose conversation has a draft on this device and another one on its server. */
async function open(here: string, there = { text: '', at: 0 }) {
  const { storage, sent } = await startCore(
    { ...pairedWithBoth(), [draftKey()]: here && stored(here, 1) },
    ({ method, body }) => (method === 'GET' ? there : Object.assign(there, body)),
  );
  const { createStore } = await import('~/lib/store');
  const { createComposerText } = await import('~/composer/composerText');
  const { keepComposerDraft, composerHandle } = await import('./keepComposerDraft');
  const text = createComposerText();
  const files = createStore<string[]>([]);
  const caret = { get: () => undefined, place: vi.fn() };
  const close = keepComposerDraft(session, text, files);
  return {
    text,
    files,
    caret,
    close,
    handle: composerHandle(session, caret),
    draft: () => JSON.parse(storage.get(draftKey()) ?? '{"text":""}').text,
    pushes: () => sent.filter(({ method }) => method === 'POST').map(({ body }) => (body as { text: string }).text),
  };
}

test('the server’s draft never replaces another one, whatever the clocks say', async () => {
  // Draft times are in seconds, so this puts the server's copy a full day ahead of the device.
  const tomorrow = Date.now() / 1_000 + 86_400;
  const untouched = await open('From here\n\nShared file: /a.txt', { text: 'From there', at: tomorrow });
  expect([untouched.text.get(), untouched.files.get()]).toEqual(['From here', ['/a.txt']]);
  // Advancing by zero moves no clock, but lets the pending request and its promises settle.
  await vi.advanceTimersByTimeAsync(0);
  expect([untouched.text.get(), untouched.pushes()]).toEqual(['From here', []]);

  const typed = await open('', { text: '', at: tomorrow });
  typed.text.set('Typed');
  await vi.advanceTimersByTimeAsync(1_000);
  typed.close();
  expect([typed.text.get(), typed.pushes().at(-1)]).toEqual(['Typed', 'Typed']);
});

test('what another device has made of the draft shows once the page is looked at again', async () => {
  const there = { text: '', at: 0 };
  const page = new EventTarget();
  // The stub must be in place before the composer opens, so that listeners for `visibilitychange`
  // are added to the object that the test dispatches on.
  vi.stubGlobal('document', page);
  const { text, pushes } = await open('', there);
  const look = async () => {
    page.dispatchEvent(new Event('visibilitychange'));
    await vi.advanceTimersByTimeAsync(0);
  };
  for (const letters of ['Bu', 'Buy', 'Buy milk']) text.set(letters);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(pushes()).toEqual(['Buy milk']);
  // The box still holds exactly what was last pushed, so the other device's version can replace
  // it.
  Object.assign(there, { text: 'Buy milk and bread', at: Date.now() / 1_000 });
  await look();
  expect(text.get()).toBe('Buy milk and bread');
  // The fake clock has not moved since the previous change, so the extra 0.01 gives this one a
  // later time.
  Object.assign(there, { text: '', at: Date.now() / 1_000 + 0.01 });
  await look();
  expect(text.get()).toBe('');

  // Nothing that comes while the user writes changes what they see.
  text.set('Only here');
  Object.assign(there, { text: 'Elsewhere', at: Date.now() / 1_000 + 60 });
  await vi.advanceTimersByTimeAsync(90_000);
  // The server's copy changed while `Only here` was being written, so the box keeps its words and
  // they are not pushed over `Elsewhere`: the last push is still `Buy milk`.
  expect([text.get(), pushes().at(-1)]).toEqual(['Only here', 'Buy milk']);
  vi.unstubAllGlobals();
});

test('words that are still being heard stay in the box while the server takes the draft', async () => {
  const { text, pushes } = await open('');
  text.set('Heard');
  // Position 5 is the end of `Heard`, so the live words follow it on screen. They are not yet part
  // of the text, and the push carries `Heard` alone.
  text.live.set({ of: 'Heard', from: 5, to: 5, words: ' and more' });
  await vi.advanceTimersByTimeAsync(1_000);
  const { textWithLive } = await import('~/composer/composerText');
  expect([textWithLive(text), pushes()]).toEqual(['Heard and more', ['Heard']]);
});

test('each keystroke is stored on the device, and pushed once after a pause or when the composer closes', async () => {
  const { text, draft, pushes, close } = await open('');
  await vi.advanceTimersByTimeAsync(0);
  for (const letters of ['a', 'ab', 'abc']) {
    text.set(letters);
    // The gaps are shorter than the pause, so 900 ms of typing stores every step but pushes
    // nothing.
    await vi.advanceTimersByTimeAsync(300);
  }
  expect([draft(), pushes()]).toEqual(['abc', []]);
  await vi.advanceTimersByTimeAsync(800);
  text.set('abcd');
  // Closing pushes `abcd` without waiting, and the two seconds after it show that no delayed push
  // repeats it.
  close();
  await vi.advanceTimersByTimeAsync(2_000);
  expect(pushes()).toEqual(['abc', 'abcd']);
});

test('a file that comes while the user writes leaves the line that they have just begun', async () => {
  const { text, files, handle, draft } = await open('');
  text.set('Please buy:\n');
  // The line break at the end must survive the attachment, or `milk` would join the line before
  // it.
  handle.attach(['/list.txt']);
  text.set(`${text.get()}milk\n`);
  handle.attach(['/map.png']);
  text.set(`${text.get()}bread`);
  expect([text.get(), files.get()]).toEqual(['Please buy:\nmilk\nbread', ['/list.txt', '/map.png']]);
  expect(draft()).toBe('Please buy:\nmilk\nbread\n\nShared file: /list.txt\nShared file: /map.png');
});

test('what others change in the draft shows at once, also after the composer was closed and opened again', async () => {
  const { text, files, caret, close, handle, draft } = await open('');
  text.set(' later ');
  handle.attach(['/late']);
  handle.put('Sooner\n\nShared file: /soon');
  // The spaces around `later` stay as typed, and the files of the text put in front come first.
  expect([text.get(), files.get()]).toEqual(['Sooner\n\n later ', ['/soon', '/late']]);
  expect(caret.place).toHaveBeenCalledWith(6);
  handle.detach('/soon');
  close();
  // The composer is closed, so the file can only go to the stored draft, after `/late`, which was
  // still attached.
  handle.attach(['/last']);
  expect(draft()).toBe('Sooner\n\n later \n\nShared file: /late\nShared file: /last');
});

test('whoever is led to words in a box sees them, though an edit was begun there, which then waits', async () => {
  const { text } = await open('');
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const { waitingStore } = await import('~/core/sessions/drafts/drafts');
  const { openWhenShown } = await import('~/composer/composerBox');
  boxOf(session).setTarget({ id: 'm1', text: 'At five', edit: true });
  text.set('At six');
  // This message has no target, so it doesn't fit the edit under way. Once the user is led to it,
  // `Dinner?` takes the box and `At six` moves to the waiting list.
  boxOf(session).put({ text: 'Dinner?' });
  openWhenShown(session);
  expect([text.get(), waitingStore(session).get()]).toMatchObject(['Dinner?', [{ text: 'At six' }]]);
});

// At the end of `end`, a space goes on both sides of the word: `end X ` has six characters, and
// the caret follows the last.
test.each([
  ['ab', 1, 'a X b', 4],
  ['a b', 1, 'a X b', 3],
  ['end', undefined, 'end X ', 6],
  ['', 0, 'X ', 2],
])('words go into %j at %s', async (text, at, expected, caret) => {
  const { insertWords } = await import('./keepComposerDraft');
  expect(insertWords(text, 'X', at)).toEqual({ text: expected, caret });
});

// The text never splits a line: with the caret at 2 in `a line`, it goes after the line's end, so
// the caret lands at 6 + 1 + 2 = 9. After `one` and a line break the caret is already on an empty
// line, and no second break is added.
test.each([
  ['a line', 2, 'a line\nX ', 9],
  ['one\ntwo', 1, 'one\nX \ntwo', 6],
  ['one\n', undefined, 'one\nX ', 6],
  ['', 0, 'X ', 2],
])('a text of its own lines goes into %j at %s', async (text, at, expected, caret) => {
  const { insertLines } = await import('./keepComposerDraft');
  expect(insertLines(text, 'X', at)).toEqual({ text: expected, caret });
});
