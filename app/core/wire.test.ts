import { expect, test } from 'vitest';
import { other, pairedWithBoth, startCore } from './net/testCore';

test('every reference to a moved server is updated to its new address', async () => {
  const moved = 'https://moved.test';
  const stored = {
    ...pairedWithBoth({ [other]: 'https://lookup.test' }),
    'mivora.chat.serviceOverrides': JSON.stringify({ music: { base: other, name: 'Attic' }, maps: { base: '' } }),
    'mivora.chat.threadFilter': JSON.stringify({ server: other, tag: 'work' }),
    'mivora.chat.settingsServer': other,
  };
  const { storage } = await startCore(stored, ({ to }) => (to === 'https://lookup.test' ? { url: moved } : 502));
  const { markServerStatus, serverStatusMark } = await import('./net/routing/serverStatus');
  const { requestServer } = await import('./net/routing/route');
  const { setSpeechServer } = await import('./net/routing/pinnedServers');
  const { ApiError } = await import('./net/apiError');
  const { routedFetch } = await import('./net/request');
  markServerStatus(other, new ApiError('', 403), '/dashboard');
  expect(serverStatusMark(other)).toBeNull();
  markServerStatus(other, new ApiError('', 403), '/targets?history=all');
  setSpeechServer(other);
  await routedFetch('/dashboard', {}, other);
  expect(serverStatusMark(moved)).toBe('unpaired');
  expect(requestServer('/speech/now')).toBe(moved);
  expect(JSON.parse(storage.get('mivora.chat.serviceOverrides') ?? '')).toEqual({
    music: { base: moved, server_id: '', name: 'Attic' },
  });
  expect(JSON.parse(storage.get('mivora.chat.threadFilter') ?? '')).toEqual({ server: moved, tag: 'work' });
  expect(storage.get('mivora.chat.settingsServer')).toBe(moved);
});
