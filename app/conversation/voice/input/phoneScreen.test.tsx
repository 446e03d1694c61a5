/*
 * Checks what the phone's own screen offers as choices and where a tap on one goes. A fake shell
 * records the native calls and fires taps back, while a small component runs the hook and prints
 * the question it returns. The first test walks one mounted component through a single choice, a
 * pause and a multiple choice, so its steps build on each other and the call counts add up.
 */
import { expect, test, vi } from 'vitest';
import { useSuggestions } from '~/conversation/suggestions/useSuggestions';
import { readApproval } from '~/core/model/messageTypes';
import { installFakeShell } from '~/core/native/fakeShell';
import { render } from '~/lib/testing/render';
import { registerQuestionForm } from '~/speech/answers/spokenAnswers';

const asking = (multiSelect: boolean) => {
  // The suffix is there to be stripped: the phone must get 'Files', and a tap must carry that
  // shorter text to count.
  const options = [{ label: 'Files (Recommended)' }, { label: 'A database' }];
  return (
    readApproval({ key: 'k', kind: 'question', questions: [{ question: 'Where?', multiSelect, options }] }) ?? undefined
  );
};

type Module = typeof import('./phoneScreen');

/** The hook comes as a prop, since it must load after the fake shell is installed. */
function Choices({ module, input }: { module: Module; input: Parameters<Module['useNativeChoices']>[0] }) {
  'use no memo';
  // biome-ignore lint/nursery/useReactCompiler: it is always the same hook
  const asked = module.useNativeChoices(input);
  // Makes the hook's return value readable from the page; it is empty when no question is on
  // offer.
  return <p>{asked}</p>;
}

const suggestions = [{ text: 'Not now', source: 'model' }];

function Suggested({ module, post }: { module: Module; post: () => Promise<boolean> }) {
  const { voice } = useSuggestions({ suggestions, asking: false, post, fill() {} });
  return <Choices module={module} input={{ chips: voice, paused: false, send: post }} />;
}

/**
 * Runs as this module loads, ahead of the `import('./phoneScreen')` inside each test.
 */
const shell = installFakeShell({ Screen: { choices: {} } });

test('the phone offers a single choice or else the suggestions, once the reading is over', async () => {
  const module = await import('./phoneScreen');
  const chips = { offered: () => ['Not now'], send: vi.fn() };
  const send = vi.fn(async () => true);
  const choices = (multiSelect: boolean, paused = false) => (
    <Choices module={module} input={{ question: asking(multiSelect), chips, paused, send }} />
  );
  // Looks at the last native call only, and polls because the list is sent from an effect.
  const shown = () => expect.poll(() => shell.calls.at(-1)?.[1]);
  const tap = async (index: number, text: string) => {
    // A changed list drops its listener and adds a new one, so exactly one means that the tap
    // meets the current list.
    await expect.poll(() => shell.listening('Screen', 'choiceTap')).toBe(1);
    shell.fire('Screen', 'choiceTap', { index, text });
  };

  const rerender = await render(choices(false));
  await shown().toEqual({ items: ['Files', 'A database'] });
  const asked = () => document.querySelector('p')?.textContent;
  expect(asked()).toBe('Where?');
  // Index 0 now holds 'Files', so the text doesn't match and the tap is dropped.
  await tap(0, 'From an older list');
  await tap(1, 'A database');
  // No form is open to take the pick, so the label goes as a message.
  expect(send.mock.calls).toEqual([['A database']]);
  // Its form sends an answer already.
  const pick = vi.fn(() => false);
  // The key must equal the one in `asking`, or the pick would go out as a message again.
  const close = registerQuestionForm('k', { pick, own: pick, listen: pick, nextPart: () => -1 });
  await tap(1, 'A database');
  // The single `send` is the one from before the form opened; this tap reached only `pick`.
  expect([pick.mock.calls.length, send.mock.calls.length]).toEqual([1, 1]);
  close();

  await rerender(choices(false, true));
  await shown().toEqual({ items: [] });
  // One tap can't answer a multiple choice, so the chips take its place and the question's words
  // go away.
  await rerender(choices(true));
  await shown().toEqual({ items: ['Not now'] });
  expect(asked()).toBe('');
  await tap(0, 'Not now');
  expect(chips.send.mock.calls).toEqual([['Not now']]);
});

test('two taps that reach a busy page together send a suggestion once', async () => {
  const module = await import('./phoneScreen');
  const post = vi.fn(async () => true);
  await render(<Suggested module={module} post={post} />);
  await expect.poll(() => shell.listening('Screen', 'choiceTap')).toBe(1);
  // Nothing is awaited between the two, so the second tap finds the suggestion gone only if the
  // first was drawn synchronously.
  for (let taps = 0; taps < 2; taps++) shell.fire('Screen', 'choiceTap', { index: 0, text: 'Not now' });
  expect(post).toHaveBeenCalledOnce();
});
