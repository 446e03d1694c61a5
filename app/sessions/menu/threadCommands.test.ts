import { expect, test, vi } from 'vitest';
import { renameThread } from '~/core/sessions/changes/rename';
import { threadCommands } from './threadCommands';

vi.mock('~/core/sessions/changes/rename');

test('a name that was refused stands beside the reason, since its sheet has closed', async () => {
  vi.mocked(renameThread).mockResolvedValue({ ok: false, message: 'Not renamed: no' });
  const host = { showNote: vi.fn(), follow: vi.fn() };
  const target = { session: 'a', title: 'Old', row: undefined, live: true };
  await threadCommands(target, host).rename('Sailing in May');
  expect(host.showNote).toHaveBeenLastCalledWith({ text: 'Sailing in May: Not renamed: no', failed: true });
});
