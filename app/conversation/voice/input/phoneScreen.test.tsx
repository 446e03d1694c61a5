import { expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { readApproval } from '~/core/thread/messageTypes';
import { render } from '~/lib/testing/render';

const asking = (multiSelect: boolean) => {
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
  return <p>{asked}</p>;
}

test('the phone offers a single choice or else the suggestions, once the reading is over', async () => {
  const shell = installFakeShell({ Screen: { choices: {} } });
  const module = await import('./phoneScreen');
  const chips = { offered: () => ['Not now'], send: vi.fn() };
  const send = vi.fn(async () => true);
  const choices = (multiSelect: boolean, paused = false) => (
    <Choices module={module} input={{ question: asking(multiSelect), chips, paused, send }} />
  );
  const shown = () => expect.poll(() => shell.calls.at(-1)?.[1]);
  const tap = async (index: number, text: string) => {
    await expect.poll(() => shell.listening('Screen', 'choiceTap')).toBe(1);
    shell.fire('Screen', 'choiceTap', { index, text });
  };

  const rerender = await render(choices(false));
  await shown().toEqual({ items: ['Files', 'A database'] });
  const asked = () => document.querySelector('p')?.textContent;
  expect(asked()).toBe('Where?');
  await tap(0, 'From an older list');
  await tap(1, 'A database');
  // No form is open to take the pick, so the label goes as a message.
  expect(send.mock.calls).toEqual([['A database']]);

  await rerender(choices(false, true));
  await shown().toEqual({ items: [] });
  await rerender(choices(true));
  await shown().toEqual({ items: ['Not now'] });
  expect(asked()).toBe('');
  await tap(0, 'Not now');
  expect(chips.send.mock.calls).toEqual([['Not now']]);
});
