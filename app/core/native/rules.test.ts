import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

const rules = (mic: string, source = 'owner') => ({
  kind: 'tablet',
  rules: { mic: { value: mic, source: 'default' }, home: { value: 'stage', source } },
});

test('rules follow the current server, and a server without rules clears them', async () => {
  const answers: Record<string, object | number> = { [home]: 404, [other]: rules('off') };
  const { storage, sent } = await startCore(pairedWithBoth(), ({ to }) => answers[to] ?? 500);
  const { switchPairing } = await import('~/core/servers/pairings');
  const { refreshDeviceRules } = await import('./rules');
  const { deviceRule } = await import('./rules');
  expect(deviceRule('mic')).toBeUndefined();
  await switchPairing(other);
  await refreshDeviceRules();
  expect(deviceRule('mic')).toBe('off');
  expect(sent).toMatchObject([{ to: other, path: '/device/rules', token: 'other-token' }]);
  expect(JSON.parse(storage.get('mivora.deviceRules') ?? '')).toMatchObject({ base: other, values: { mic: 'off' } });
  await switchPairing(home);
  await refreshDeviceRules();
  expect(storage.has('mivora.deviceRules')).toBe(false);
});

test('only an owner rule changes the start page, and identical rules change nothing', async () => {
  const { storage } = await startCore({ 'mivora.deviceRules': '{"values":7}' });
  const { homeRouteFromRules, readDeviceRules, setDeviceRules } = await import('./rules');
  expect(readDeviceRules()).toBeNull();
  setDeviceRules(home, rules('on', 'kind'));
  expect(homeRouteFromRules()).toBe('');
  setDeviceRules(home, rules('on'));
  expect(homeRouteFromRules()).toBe('/media');
  const held = readDeviceRules();
  setDeviceRules(home, rules('on'));
  expect(readDeviceRules()).toBe(held);
  setDeviceRules(home, null);
  expect(storage.has('mivora.deviceRules')).toBe(false);
});
