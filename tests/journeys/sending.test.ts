import { expect, test } from 'vitest';
import { longTalk, sampleThread } from '../server/samples';
import { openConversation, openPaired, say, startServer, threadPath } from './traveller';

test('a message goes by key and by keyboard, and stands once', async () => {
  const { server, page } = await openConversation();
  server.faults = [{ path: '/reply', times: 1, do: 'wait' }];
  const box = page.getByRole('textbox');
  const said = (text: string) => page.locator('.msg.user', { hasText: text });

  await say(page, 'When does it turn?');
  await said('When does it turn?').waitFor();
  expect(await box.inputValue()).toBe('');
  await page.reload();
  await said('When does it turn?').waitFor();

  await box.fill('And tomorrow?');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('You said: And tomorrow?').waitFor();
  expect(await said('And tomorrow?').count()).toBe(1);
});

test('a refused message keeps its words, with a way to try again or to let it go', async () => {
  const { thread, server, page } = await openConversation();
  server.faults = [{ path: '/reply', times: 2, do: 'drop' }];
  const failed = page.locator('.msg.user', { hasText: 'Set the alarm' });

  await say(page, 'Set the alarm');
  await failed.getByText(`Could not reach ${server.base}`).waitFor();
  expect(server.seen('/reply')).toHaveLength(1);
  await failed.getByRole('button', { name: 'Discard' }).waitFor();
  await expect.poll(() => thread.draft.text).toBe('Set the alarm');

  await page.reload();
  await failed.getByText(`Could not reach ${server.base}`).waitFor();
  await failed.getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => server.seen('/reply').length).toBe(2);
  await failed.getByText(`Could not reach ${server.base}`).waitFor();
  await failed.getByRole('button', { name: 'Retry' }).click();
  await page.getByText('You said: Set the alarm').waitFor();
  expect(await failed.count()).toBe(1);
  expect(await page.getByRole('textbox').inputValue()).toBe('');

  server.faults = [{ path: '/reply', times: 1, do: 503 }];
  const unwanted = page.locator('.msg.user', { hasText: 'Never mind' });
  await say(page, 'Never mind');
  await unwanted.getByRole('button', { name: 'Discard' }).click();
  await unwanted.waitFor({ state: 'detached' });
  await page.reload();
  await page.getByText('You said: Set the alarm').waitFor();
  expect(await unwanted.count()).toBe(0);
  expect(server.seen('/reply')).toHaveLength(4);
});

test('a key in the conversation takes the press that ends the writing', async () => {
  const thread = sampleThread('Tides', longTalk(20));
  const server = await startServer([thread]);
  server.faults = [{ path: '/reply', times: 1, do: 503 }];
  const page = await openPaired(server, threadPath(thread));
  await say(page, 'Set the alarm');
  await page.getByRole('textbox').fill('Half a sentence');
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByText('You said: Set the alarm').waitFor();
});

test('a suggested reply goes with one tap, and can be had back to be written anew', async () => {
  const thread = sampleThread('Tides', longTalk(4));
  thread.more = { suggestions: [{ text: 'Only Bergen', source: 'agent', agent: 'Claude' }] };
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread));
  await page.getByRole('button', { name: 'Only Bergen' }).click();
  await page.getByText('You said: Only Bergen').waitFor();
  await page.getByTestId('chip-edit-key').click();
  await page.getByText('Taken back').waitFor();
  expect(await page.getByRole('textbox').inputValue()).toBe('Only Bergen');
  expect(server.seen('/reply')[0]?.body).toMatchObject({ text: 'Only Bergen', from_chip: 'agent' });
});

test('words that the timeline does not keep come back into the box when they are refused', async () => {
  const { server, page } = await openConversation();
  server.faults = [{ path: '/rename', times: 1, do: 503 }];
  const box = page.getByRole('textbox');
  await say(page, '/rename Low water');
  await expect.poll(() => server.seen('/rename').length).toBe(1);
  await expect.poll(() => box.inputValue()).toBe('/rename Low water');
  await box.press('Control+Enter');
  await page.getByRole('heading', { name: 'Low water' }).waitFor();
  expect(await box.inputValue()).toBe('');
});
