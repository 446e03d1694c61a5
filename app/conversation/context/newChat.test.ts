/*
 * Moves a thread's words into the new-chat draft and back again, once with an edit target and once
 * with a plain reply target, and checks that both words and target return.
 */
import { expect, test } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

test.each([
  { id: '1', text: 'At five', edit: true },
  { id: '2', text: 'Coming?' },
])('words that come back from a new chat are still for %o', async (target) => {
  await startCore(pairedWithBoth());
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const { newChatDraftKey } = await import('~/core/sessions/drafts/drafts');
  const { readEntry } = await import('~/conversation/new/entry');
  const { carryWords, giveBackCarried } = await import('./newChat');
  const box = boxOf('t');
  box.setTarget(target);
  box.write('At six');
  const { brought } = readEntry({ search: '', state: carryWords('t') });
  // The words stand in one box at a time: carrying them empties the thread's.
  expect([box.text(), boxOf(newChatDraftKey).text()]).toEqual(['', 'At six']);
  if (brought) giveBackCarried(brought);
  expect([box.text(), box.target(), boxOf(newChatDraftKey).text()]).toEqual(['At six', target, '']);
});
