/*
 * Runs the draft keeper against fake dependencies: a plain object plays the device's storage, and
 * mocks record what goes to the server, the caret and other composers. The `open` helper builds a
 * keeper, opens session `s`, and hands back triggers for a server answer and for a change in
 * another tab. Fake timers decide when the pause before a push has passed, so the tests must
 * advance the clock themselves.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createComposerText } from '~/composer/composerText';
import type { Draft } from '~/core/sessions/drafts/drafts';
import { createStore } from '~/lib/store';
import { createComposerDraftKeeper, insertWords } from './ComposerDraftKeeper';

beforeEach(() => void vi.useFakeTimers());

/** A composer whose conversation has a draft on the device, and whose server answers when the test says so. */
function open(here: string) {
  const drafts: Record<string, string> = { s: here };
  const text = createComposerText();
  const files = createStore<string[]>([]);
  let answer: (draft: Draft | null) => void = () => {};
  let otherTab: (before: Draft, now: Draft) => void = () => {};
  const push = vi.fn();
  const placeCaret = vi.fn();
  const adopt = vi.fn();
  const add = vi.fn();
  const isOpen = vi.fn(() => false);
  const keeper = createComposerDraftKeeper(text, files, {
    read: (session) => ({ text: drafts[session] ?? '', at: 1 }),
    write: (session, written) => {
      drafts[session] = written;
    },
    push,
    // The keeper asks for the server's draft while it opens, so `answer` already holds this
    // promise's resolver when `open` returns.
    pull: () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
    adopt,
    follow(_, changed) {
      otherTab = changed;
      return () => {};
    },
    isOpen,
    add,
    caret: () => undefined,
    placeCaret,
  });
  const leave = keeper.open('s');
  const serverSays = async (words: string) => {
    answer({ text: words, at: 2 });
    // One microtask is enough: the keeper's own `await` was queued first, so it has handled the
    // answer before this line resumes.
    await Promise.resolve();
  };
  const tabWrites = (before: string, now: string) => otherTab({ text: before, at: 1 }, { text: now, at: 2 });
  return { drafts, text, files, push, adopt, add, isOpen, placeCaret, keeper, leave, serverSays, tabWrites };
}

test('the newer of two drafts is shown, and typing is newer than both', async () => {
  const untouched = open('From here\n\nShared file: /a.txt');
  expect([untouched.text.get(), untouched.files.get()]).toEqual(['From here', ['/a.txt']]);
  // The server's text lists no files, and showing a draft replaces text and files together, so
  // `/a.txt` goes as well.
  await untouched.serverSays('From there');
  expect([untouched.text.get(), untouched.files.get()]).toEqual(['From there', []]);
  expect(untouched.adopt).toHaveBeenCalledOnce();

  const typed = open('From here');
  // Typing marks the draft as changed, so the late answer leads to a push of this text instead of
  // being adopted.
  typed.text.set('From here!');
  await typed.serverSays('From there');
  expect(typed.text.get()).toBe('From here!');
  expect(typed.push).toHaveBeenCalledWith('s', undefined);

  const left = open('From here');
  // Leaving aborts the pull, and the keeper drops an answer whose signal is aborted.
  left.leave();
  await left.serverSays('From there');
  expect(left.text.get()).toBe('From here');
});

test('another tab’s changes show here too, unless this box holds a different text', () => {
  const { text, push, tabWrites } = open('');
  tabWrites('', 'Low');
  // This shows because the box still holds `Low`, the text the other tab started from. After `High
  // water` is typed, the start text no longer matches and the change is ignored.
  tabWrites('Low', 'Low water');
  expect(text.get()).toBe('Low water');
  tabWrites('Low water', '');
  expect(text.get()).toBe('');
  text.set('High water');
  tabWrites('', 'Ebb');
  expect(text.get()).toBe('High water');
  expect(push).not.toHaveBeenCalled();
});

test('each keystroke is stored on the device, and pushed once after a pause or when the page hides', () => {
  const { text, drafts, push, keeper } = open('');
  for (const letters of ['a', 'ab', 'abc']) {
    text.set(letters);
    // Each change restarts the 800 ms timer. After the loop 900 ms have passed since `a` but only
    // 300 since `abc`, so nothing has been pushed yet.
    vi.advanceTimersByTime(300);
  }
  expect(drafts.s).toBe('abc');
  expect(push).not.toHaveBeenCalled();
  vi.advanceTimersByTime(800);
  expect(push).toHaveBeenCalledOnce();

  text.set('abcd');
  // Flushing also cancels the waiting timer, which is why the next two seconds bring no second
  // push.
  keeper.flush();
  vi.advanceTimersByTime(2_000);
  expect(push.mock.calls.slice(1)).toEqual([['s', true]]);
});

test('a text that is put back goes before what was typed since', () => {
  const { text, files, drafts, placeCaret, keeper } = open('');
  text.set(' later ');
  keeper.attach(['/late']);
  keeper.put('Sooner\n\nShared file: /soon');
  expect(text.get()).toBe('Sooner\n\nlater');
  expect(files.get()).toEqual(['/soon', '/late']);
  // The caret lands after the six letters of `Sooner`, before the blank line.
  expect(placeCaret).toHaveBeenCalledWith(6);

  // Neither call does anything here, since the box isn't blank.
  keeper.restore('Not now');
  keeper.keep('Not now');
  const all = 'Sooner\n\nlater\n\nShared file: /soon\nShared file: /late';
  expect(drafts.s).toBe(all);
  expect(keeper.take()).toBe(all);
  expect([text.get(), files.get(), drafts.s]).toEqual(['', [], '']);

  // The box is blank now, so the text reaches the stored draft but is not shown.
  keeper.keep('Refused');
  expect([text.get(), drafts.s]).toEqual(['', 'Refused']);
});

// For `ab` at 1, `a` needs a space after it and `b` one before it, giving `a X b` with the caret
// at 4. In `a b` the existing space serves, so the caret stops at 3.
test.each([
  ['ab', 1, 'a X b', 4],
  ['a b', 1, 'a X b', 3],
  ['end', undefined, 'end X ', 6],
  ['', 0, 'X ', 2],
])('words go into %j at %s', (text, at, expected, caret) => {
  expect(insertWords(text, 'X', at)).toEqual({ text: expected, caret });
});

test('what arrives after the conversation was left goes to its draft, also when that is open again', () => {
  const { keeper, leave, drafts, add, isOpen } = open('Look at this');
  leave();
  keeper.attach(['/late.png']);
  expect(add).toHaveBeenLastCalledWith('s', { paths: ['/late.png'] });
  keeper.putBack('Unsent');
  // `/late.png` is missing because `add` is a mock that stores nothing, while `putBack` writes the
  // draft itself as long as no composer shows it.
  expect(drafts.s).toBe('Unsent\n\nLook at this');

  isOpen.mockReturnValue(true);
  keeper.putBack('Refused');
  expect(add).toHaveBeenLastCalledWith('s', { text: 'Refused', paths: [] });
});
