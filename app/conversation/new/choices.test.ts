import { expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

const nothingNamed = { cwd: '', agent: '', server: '', tags: [] };

test('an address that names a folder leaves the words of another tab for what they are, until that closes', async () => {
  let closeOther = () => {};
  const request = (name: string, run: () => void) => {
    if (name.endsWith('other')) closeOther = run;
  };
  vi.stubGlobal('navigator', { locks: { request } });
  vi.useFakeTimers();
  const choices = { server: 'https://home.test', form: { folder: '/ledger' } };
  const written = JSON.stringify({ text: 'Sum up May', at: 1, choices, page: 'other' });
  await startCore({ ...pairedWithBoth(), 'mivora.chat.draft.(new chat)': written });
  const { boxChoices, newChatDraftKey: key, readDraft } = await import('~/core/sessions/drafts/drafts');
  const { openChoices } = await import('./choices');
  openChoices({ ...nothingNamed, cwd: '/harbour' }, true);
  vi.runAllTimers();
  const folders = () => [boxChoices(key)?.form.folder, readDraft(key).choices?.form.folder];
  expect(folders()).toEqual(['/harbour', '/ledger']);
  closeOther();
  expect(folders()).toEqual(['/harbour', '/harbour']);
  vi.useRealTimers();
});
