import { expect, test } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

test('words that make room for a hands-free message still reply to the same message when they are back', async () => {
  await startCore(pairedWithBoth());
  const box = (await import('~/core/sessions/drafts/box')).boxOf('t');
  const { storedDraft } = await import('./MessageBox');
  const replyTo = { id: 'm', text: 'When?' };
  box.write('At six');
  box.setTarget(replyTo);
  const putBack = storedDraft('t').layAside();
  expect(box.message()).toMatchObject({ text: '', replyTo: undefined });
  putBack();
  expect(box.message()).toMatchObject({ text: 'At six', replyTo });
});
