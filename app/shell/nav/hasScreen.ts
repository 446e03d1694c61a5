import { matchPath } from 'react-router';

/** The routes that have no screen in this app. Taking one off the list brings back the keys that lead to it. */
const pathsWithoutScreen = [
  '/mail-view',
  '/mail-view/:thread',
  '/people/review',
  '/project',
  '/docs',
  '/files-view',
  '/digests/:n',
  '/trip/:token',
  '/organiser/setup',
  '/settings/contacts',
  '/settings/mail-view',
];

/** Whether an address of the app, with or without a query, leads to a screen. Keys that lead to none are hidden. */
export function hasScreen(address: string): boolean {
  const { pathname, searchParams } = new URL(address, 'http://app');
  // With a name it leads to that project's chats; without one it would be the list of projects.
  if (pathname === '/project' && searchParams.get('name')) return true;
  return !pathsWithoutScreen.some((pattern) => matchPath(pattern, pathname));
}
