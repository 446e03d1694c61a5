/*
 * Checks which sign-ins are suggested, and in what order, for two made-up apps. Each row varies
 * the server's bridges and the phone's accounts, and reduces every suggestion to its app and the
 * way in.
 */
import { expect, test } from 'vitest';
import type { Bridge } from '~/core/api/people/bridges';
import { suggestBridges } from './chatApps';

const apps = ['signal', 'telegram'].map((id) => ({ id, name: id, packages: [], nets: [id] }));
/**
 * By default a bridge is ready to sign in to: reachable, with one flow and no login.
 */
const bridge = (network: string, fields = {}) =>
  ({ id: network, network, reachable: true, flows: [{}], logins: [], ...fields }) as unknown as Bridge;

test.each([
  [
    'the server is preferred, and Signal is last',
    [bridge('signal'), bridge('telegram')],
    [],
    ['telegram server', 'signal server'],
  ],
  ['the phone stands in for a bridge that is down', [bridge('telegram', { reachable: false })], [], ['telegram phone']],
  ['an account on the server is enough', [bridge('telegram', { logins: [{}] })], [], []],
  ['an account on the phone is enough', [bridge('telegram')], ['telegram'], []],
])('%s', (_, bridges, signedIn, ways) => {
  // The phone runs only telegram, so signal can be offered only through the server.
  const suggestions = suggestBridges(apps, bridges, { runs: ['telegram'], signedIn });
  expect(suggestions.map((one) => `${one.app.id} ${one.bridge ? 'server' : 'phone'}`)).toEqual(ways);
});
