/** The settings pages that belong to the page of a group. */
const settingsGroupParents = new Map([
  ['voice', 'speech'],
  ['agents', 'coding'],
  ['presets', 'coding'],
  ['projects', 'coding'],
  ['contacts', 'chats'],
  ['bridges', 'chats'],
  ['personas', 'chats'],
  ['devices', 'device'],
]);

/** The parent of a route; undefined for home, and for the welcome page, to which home leads a new user. */
export function parentRoute(address: string): string | undefined {
  const path = address.replace(/\/+$/, '');
  if (!path || path === '/welcome') return undefined;
  const [, thread] = /^(\/t\/[^/]+)\/agents\/[^/]+$/.exec(path) ?? [];
  if (thread) return thread;
  const [, section, page = ''] = /^\/(organiser|settings|people)\/(.*)$/.exec(path) ?? [];
  if (!section) return '/';
  const group = section === 'settings' && settingsGroupParents.get(page);
  return group ? `/settings/${group}` : `/${section}`;
}
