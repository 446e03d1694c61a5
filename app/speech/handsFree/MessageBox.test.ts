/*
 * Checks how a stored draft lays words aside, adds spoken ones and makes room. The box and the
 * draft share the key 't', so what one changes shows in the other.
 */
import { beforeEach, expect, test } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

let box: import('~/core/sessions/drafts/box').Box;
let draft: import('./MessageBox').StoredDraft;

beforeEach(async () => {
  await startCore(pairedWithBoth(), () => ({ text: 'Dear boss', at: 900 }));
  box = (await import('~/core/sessions/drafts/box')).boxOf('t');
  draft = (await import('./MessageBox')).storedDraft('t');
});

test('words that make room for a hands-free message still reply to the same message when they are back', () => {
  const replyTo = { id: 'm', text: 'When?' };
  box.write('At six');
  box.setTarget(replyTo);
  const putBack = draft.layAside();
  expect(box.message()).toMatchObject({ text: '', replyTo: undefined });
  putBack();
  expect(box.message()).toMatchObject({ text: 'At six', replyTo });
});

test.each(['add', 'continue'] as const)(
  '“%s”: spoken words are known as such, also while an edit has the box',
  (how) => {
    box.write('Dear Ann,');
    // Taken before the edit gets the box, so that 'continue' reaches the draft behind it; 'add'
    // ignores the id.
    const id = box.id();
    box.setTarget({ id: 'm', text: 'At six', edit: true });
    draft[how]('buy milk', id);
    // hasUnsent looks only at the text in the box, here the edit's, so the spoken words don't
    // count yet.
    expect([box.text(), draft.hasUnsent()]).toEqual(['At six', false]);
    box.setTarget(null);
    expect(draft.hasUnsent()).toBe(true);
  },
);

test('who begins to speak takes along what was typed here, but not what another device has written', async () => {
  const { syncDraft } = await import('~/core/sessions/drafts/serverDraft');
  await syncDraft('t');
  expect(box.text()).toBe('Dear boss');
  draft.makeRoom();
  expect(box.text()).toBe('');
  await syncDraft('t');
  box.write('Dear Ann,');
  // Typing here has made the text the user's own, so makeRoom finds nothing written elsewhere and
  // leaves it.
  draft.makeRoom();
  expect(box.text()).toBe('Dear Ann,');
});
