import { expect, test } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

test.each([
  ['the chat could not be made', '/contacts/bo/text', undefined],
  ['its answer was lost', '/reply', true],
])('a first text to a person is uncertain only once it has left: %s', async (_, lost, unanswered) => {
  await startCore(pairedWithBoth(), ({ path }) => (path === lost ? 'down' : { session: 's' }));
  const { sendFirstMessage } = await import('./startChat');
  const { loadPendingSends } = await import('~/core/thread/sends');
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const choices = { server: home, person: { id: 'bo', name: 'Bo' }, form: { tags: [] } };
  const request = { choices, options: {}, way: { service: 'sms', address: '1' }, agent: '', where: '' };
  await expect(sendFirstMessage('Dinner?', request as never, { showStatus() {} })).rejects.toThrow();
  const [failed] = loadPendingSends('(new chat)');
  expect([failed?.unanswered, boxOf('(new chat)').text()]).toEqual([unanswered, unanswered ? '' : 'Dinner?']);
});
