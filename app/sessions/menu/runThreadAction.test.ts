/*
 * Runs one action per case against a core that gives every request the same answer, and compares
 * the last thing that the action told.
 */
import { expect, test } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';
import type { ThreadAction } from '~/core/sessions/menu/threadActions';

const refusal = { ok: false, error: 'locked' };

test.each<[ThreadAction, object, unknown]>([
  ['archive', { archived: true }, '/chats'],
  ['archive', refusal, { text: 'Not archived: locked', failed: true }],
  ['unarchive', { archived: false }, { text: 'Unarchived.', failed: false }],
  ['mark-unread', {}, { text: 'Marked unread: it stays unread in the list until you open it again.', failed: false }],
  ['top', { top: 5 }, null],
])('%s, answered %o, ends with %o', async (action, answer, end) => {
  await startCore(pairedWithBoth(), () => answer);
  const { runThreadAction } = await import('./runThreadAction');
  const told: unknown[] = [];
  // One recorder takes both notes and navigation, so the last entry is the final note or the path.
  // Earlier entries, such as the note that clears the old one, don't count.
  const tell = (what: unknown) => void told.push(what);
  await runThreadAction(action, { session: 'a', showNote: tell, navigate: tell });
  expect(told.at(-1)).toEqual(end);
});
