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

/** The screen's box, in which "Dear Ann" has been written for Ann. */
async function writeToAnn() {
  await startCore(pairedWithBoth());
  const { boxChoices, newChatDraftKey: key } = await import('~/core/sessions/drafts/drafts');
  const sends = await import('~/core/thread/sends');
  const { changeChoices, closeChoices, openChoices } = await import('./choices');
  const open = () => openChoices(nothingNamed, true);
  open();
  changeChoices(() => ({ person: { id: 'ann', name: 'Ann' } }));
  sends.writeBox(key, 'Dear Ann');
  return { ...sends, key, open, closeChoices, box: () => [sends.boxText(key), boxChoices(key)?.person?.name] };
}

test('words of a thread that are carried into a new chat don’t join those for a person', async () => {
  const { addToDraft, makeRoomForAgent, takeUp, key, open, closeChoices, box } = await writeToAnn();
  closeChoices();
  makeRoomForAgent();
  addToDraft(key, 'Fix the tide table');
  open();
  expect(box()).toEqual(['Fix the tide table', undefined]);
  takeUp();
  expect(box()).toEqual(['Dear Ann', 'Ann']);
  takeUp();
  expect(box()).toEqual(['Fix the tide table', undefined]);
});

test.each([
  ['', ['Dear Ann', 'Ann'], []],
  ['Fix the table', ['Fix the table', undefined], ['Dear Ann']],
])('Undo of Clear brings back whom the words were for, after “%s” was typed', async (typed, shown, waiting) => {
  const { writeBox, loadPendingSends, key, open, closeChoices, box } = await writeToAnn();
  const { clearedBox, rememberCleared, undoClear } = await import('~/composer/draft/clearedBox');
  rememberCleared(key);
  writeBox(key, '');
  closeChoices();
  open();
  writeBox(key, typed);
  const cleared = clearedBox.get();
  if (cleared) undoClear(cleared);
  expect([box(), loadPendingSends(key).map(({ text }) => text)]).toEqual([shown, waiting]);
});
