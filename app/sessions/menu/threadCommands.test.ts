/*
 * Checks what a host screen is told while a thread is renamed, with the rename module mocked so
 * that each test sets the outcome. One test looks at the result handed to the function that
 * `begin` returned, the other at the line on screen before and after the change settles.
 */
import { expect, test, vi } from 'vitest';
import { autoRenameThread, renameThread } from '~/core/sessions/changes/rename';
import { threadCommands } from './threadCommands';

vi.mock('~/core/sessions/changes/rename');

test('a name that was refused stands beside the reason, since its sheet has closed', async () => {
  vi.mocked(renameThread).mockResolvedValue({ ok: false, message: 'Not renamed: no' });
  const end = vi.fn();
  const host = { showNote: vi.fn(), follow: vi.fn(), begin: () => end };
  const target = { session: 'a', title: 'Old', row: undefined, live: true };
  await threadCommands(target, host).rename('Sailing in May');
  expect(end.mock.lastCall).toMatchObject([{ ok: false, message: 'Sailing in May: Not renamed: no' }]);
});

test('what a change is doing shows until it ends, also on a screen that clears its last line as one begins', async () => {
  // Holds the promise's resolver, so the change stays pending until the test calls it.
  let done = (_: { ok: boolean; message: string }) => {};
  vi.mocked(autoRenameThread).mockReturnValue(new Promise((resolve) => (done = resolve)));
  let line: string | undefined = 'An older one';
  const show = (text?: string) => (line = text);
  const begin = () => {
    // Clears the line, so the progress text survives only if it is shown after `begin` is called.
    show();
    return ({ message }: { message: string }) => void show(message);
  };
  const host = {
    showNote: (note: { text: string } | null) => show(note?.text),
    begin,
    navigate: vi.fn(),
    follow: vi.fn(),
  };
  const renaming = threadCommands({ session: 'a', title: 'Old', row: undefined, live: true }, host).autoRename();
  expect(line).toBe('Thinking of a name…');
  done({ ok: true, message: 'Renamed' });
  await renaming;
  expect(line).toBe('Renamed');
});
