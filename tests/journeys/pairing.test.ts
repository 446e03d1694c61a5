import { expect, test } from 'vitest';
import { go, openApp, openPaired, pairingPath, startServer } from './traveller';

const asks = (server: { seen(path: string): unknown[] }) => server.seen('/pair').length;

test('a link pairs a new device at once, and a paired one only when the user says so', async () => {
  const server = await startServer();
  const page = await openPaired(server);
  expect(asks(server)).toBe(1);

  const other = await startServer([], { name: 'Boathouse', code: 'BOAT5678' });
  await go(page, pairingPath(other));
  await page.getByText('Check the address, then tap Pair.').waitFor();
  expect(asks(other)).toBe(0);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect.poll(() => asks(other)).toBe(1);
});

test('a wrong code says so and keeps what was typed', async () => {
  const server = await startServer();
  const page = await openApp(pairingPath({ base: server.base, code: 'WRONG999' }));
  await page.getByRole('alert').waitFor();
  expect(await page.getByTestId('pair-code').inputValue()).toBe('WRONG999');
});

test('a public server is not asked over plain http', async () => {
  const page = await openApp();
  const asked: string[] = [];
  page.on('request', (request) => new URL(request.url()).hostname === 'example.com' && asked.push(request.url()));
  await go(page, pairingPath({ base: 'http://example.com:8781', code: 'ABCD1234' }));
  await page.getByRole('alert').waitFor();
  expect(asked).toEqual([]);
});
