/*
 * Checks that words in the new-chat box stay with the choices they were written for: across tabs,
 * between a person and an agent, and after Clear is undone. Each test starts the core and only
 * then imports the modules, since `choices.ts` opens its draft store as it loads.
 */
import { expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

const nothingNamed = { cwd: '', agent: '', server: '', tags: [] };

test('an address that names a folder leaves the words of another tab for what they are, until that closes', async () => {
  let closeOther = () => {};
  // Keeps back the callback for the lock of the page "other" instead of running it, which stands
  // for a tab that is still open.
  const request = (name: string, run: () => void) => {
    if (name.endsWith('other')) closeOther = run;
  };
  vi.stubGlobal('navigator', { locks: { request } });
  vi.useFakeTimers();
  const choices = { server: 'https://home.test', form: { folder: '/ledger' } };
  // The page id is not this tab's, so a new choice must wait before it may be stored over this
  // one.
  const written = JSON.stringify({ text: 'Sum up May', at: 1, choices, page: 'other' });
  await startCore({ ...pairedWithBoth(), 'mivora.chat.draft.(new chat)': written });
  const { boxChoices, newChatDraftKey: key, readDraft } = await import('~/core/sessions/drafts/drafts');
  const { openChoices } = await import('./choices');
  openChoices({ ...nothingNamed, cwd: '/harbour' }, true);
  vi.runAllTimers();
  // First what counts in this tab, then what is stored with the words.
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
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const { changeChoices, closeChoices, openChoices } = await import('./choices');
  const open = () => openChoices(nothingNamed, true);
  // Has to come before `changeChoices`, which does nothing while the box has no choices.
  open();
  changeChoices(() => ({ person: { id: 'ann', name: 'Ann' } }));
  const box = boxOf(key);
  box.write('Dear Ann');
  const { waitingStore } = await import('~/core/sessions/drafts/drafts');
  const waiting = () => waitingStore(key).get();
  return { box, open, closeChoices, waiting, shown: () => [box.text(), boxChoices(key)?.person?.name] };
}

test.each<[string, (box: Awaited<ReturnType<typeof writeToAnn>>['box']) => void, string]>([
  ['added', (box) => box.put({ text: 'Fix the table' }), 'Fix the table'],
  ['a reference', (box) => box.refer('Tides', 's1', 'https://home.test'), '@[Tides] '],
])('words for an agent that are %s don’t join those for a person', async (_how, add, added) => {
  const { box, open, closeChoices, waiting, shown } = await writeToAnn();
  // Ends the visit, so the words are added while the new-chat screen is closed.
  closeChoices();
  add(box);
  open();
  expect(shown()).toEqual([added, undefined]);
  // Showing what waits swaps it with the box, so a second call brings the added words back and
  // Ann's wait again.
  box.show(waiting()[0]?.id ?? '');
  expect(shown()).toEqual(['Dear Ann', 'Ann']);
  box.show(waiting()[0]?.id ?? '');
  expect([shown(), waiting()]).toMatchObject([[added, undefined], [{ text: 'Dear Ann' }]]);
});

// If nothing was typed, Ann's words return to the box; otherwise the typed words keep it, and hers
// wait beside it.
test.each([
  ['', ['Dear Ann', 'Ann'], []],
  ['Fix the table', ['Fix the table', undefined], ['Dear Ann']],
])('Undo of Clear brings back whom the words were for, after “%s” was typed', async (typed, expected, beside) => {
  const { box, open, closeChoices, waiting, shown } = await writeToAnn();
  const { clearedBox, rememberCleared, undoClear } = await import('~/composer/draft/clearedBox');
  // Comes before the box is emptied, as it is given only the key and not the words.
  rememberCleared('(new chat)');
  box.write('');
  closeChoices();
  open();
  box.write(typed);
  const cleared = clearedBox.get();
  if (cleared) undoClear(cleared);
  expect([shown(), waiting().map(({ text }) => text)]).toEqual([expected, beside]);
});
