/*
 * Checks which server a request goes to: a thread named in the path, query or body decides, and
 * without one a service's route or the current server. The setup assigns threads to servers once,
 * and both tests share that state, so the second uses a thread name of its own.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

let route: typeof import('./route');
let threads: typeof import('./threadServers');

beforeAll(async () => {
  const services = [{ id: 'maps', routes: ['/maps'], server: { base: other } }];
  await startCore({ ...pairedWithBoth(), [`mivora.services.${home}`]: JSON.stringify({ services }) });
  // Imported only after `startCore` has run with the stored services; the `typeof import` types
  // above load nothing.
  route = await import('./route');
  threads = await import('./threadServers');
  for (const session of ['there', 'a b']) threads.rememberThreadServer(session, other);
  threads.rememberThreadServer('lost', 'https://unpaired.test');
  threads.rememberThreadServer('here', home);
});

// The query starts at the first question mark, so the second one stays within `q`, and
// `session=there` is found ahead of the body's `here`. The route `/maps` covers `/maps/near` but
// not `/mapsheet`. A local chat is read from the phone, while muting it goes to the server.
test.each([
  ['/threads/there/events?after=1', undefined, other],
  ['/threads/a%20b', undefined, other],
  ['/threads/100%', undefined, home],
  ['/search?q=why?&session=there', { session: 'here' }, other],
  ['/reply', { session: 'there' }, other],
  ['/reply', { session: 'here' }, home],
  ['/reply', { session: 'lost' }, 'https://unpaired.test'],
  // The thread's server takes precedence over everything else.
  ['/maps/near', { session: 'here' }, home],
  ['/maps/near', {}, other],
  ['/mapsheet', {}, home],
  ['/session/mute', { session: 'phone.abc' }, 'phone:bridges'],
  ['/threads/local%3Awhatsapp%3A1/events', undefined, 'phone:bridges'],
  ['/conversation?session=local:whatsapp:1', undefined, 'phone:bridges'],
  ['/session/mute', { session: 'local:whatsapp:1' }, home],
])('%s with %o goes to %s', (path, body, server) => {
  expect(route.requestServer(path, body)).toBe(server);
});

test('a thread stays with its server when another one names it, until it is forwarded', async () => {
  const notified = vi.fn();
  threads.rememberThreadServer('moves', home);
  threads.onThreadServerChange('moves', notified);
  threads.rememberThreadServer('moves', other);
  expect(route.serverUrl('/files/a.png', 'moves')).toBe(`${home}/files/a.png`);
  // Lets deferred notices run here, so that one from the ignored `rememberThreadServer` would
  // count as a second call instead of merging with that of `setThreadServer`.
  await Promise.resolve();
  threads.setThreadServer('moves', other);
  await Promise.resolve();
  expect(notified).toHaveBeenCalledOnce();
  expect(route.serverUrl('/files/a.png', 'moves')).toBe(`${other}/files/a.png`);
  expect(route.serverUrl('/files/a.png')).toBe(`${home}/files/a.png`);
  expect(route.serverUrl('https://elsewhere.test/a.png', 'moves')).toBe('https://elsewhere.test/a.png');
});
