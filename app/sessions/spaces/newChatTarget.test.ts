/*
 * Checks the path that newChatTarget builds for views narrowed by project, spaces or server, with
 * two servers of which the desk is current.
 */
import { expect, test } from 'vitest';
import { thread } from '~/core/sessions/rows/testRows';
import { newChatTarget } from './newChatTarget';

const [desk, rack] = ['desk', 'rack'].map((name) => ({ base: `https://${name}.test`, name, current: name === 'desk' }));
const servers = [desk, rack].flatMap((server) => server ?? []);

/** "site" is only on the rack, "books" on both. */
const list = {
  sessions: [
    thread('rack-site', { project: 'site', cwd: '/rack/site', server: rack }),
    thread('rack-books', { project: 'books', cwd: '/rack/books', server: rack }),
  ],
  places: [
    { name: 'books', path: '/desk/books', server: desk },
    { name: 'books', path: '/rack/books', server: rack },
  ],
  spaces: [{ id: 'g', kind: 'group', name: 'a&b' }],
};

const onDesk = 'server=https%3A%2F%2Fdesk.test';
const onRack = 'server=https%3A%2F%2Frack.test';

// 'phone:bridges' matches no server, so the current one is used and the path stays bare. 'books'
// is on both and starts on the desk, the first in the list, unless the view names the rack.
// 'project:site' is not among the listed spaces and is resolved from its id alone. In the last
// case the desk has no folder for the project, so there is nothing to name.
test.each<[Partial<Parameters<typeof newChatTarget>[0]>, string]>([
  [{}, '/new'],
  [{ server: 'phone:bridges' }, '/new'],
  [{ project: 'site' }, `/new?cwd=%2Frack%2Fsite&${onRack}`],
  [{ spaces: ['g', 'project:site'] }, `/new?cwd=%2Frack%2Fsite&${onRack}&tags=a%26b`],
  [{ spaces: ['project:books'] }, `/new?cwd=%2Fdesk%2Fbooks&${onDesk}`],
  [{ spaces: ['project:books'], server: 'https://rack.test' }, `/new?cwd=%2Frack%2Fbooks&${onRack}`],
  [{ project: 'site', server: 'https://desk.test' }, '/new'],
])('a new chat from %j starts at %s', (view, path) => {
  expect(newChatTarget({ spaces: [], server: null, ...view }, list, servers).path).toBe(path);
});
