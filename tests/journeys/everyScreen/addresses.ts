import { routes } from '~/routes/table';
import { settingsGroups } from '~/settings/page/sections';
import { hasScreen } from '~/shell/nav/hasScreen';

/** The same screen as `/t/tide-api` with other content: an approval, pictures and videos, a group of people. */
const moreThreads = ['/t/release', '/t/front-page', '/t/rowing'];

/** Addresses that lead to sample data, for the routes that take a parameter or a query. */
const sampleAddresses: Record<string, string[]> = {
  '/people/:id': ['/people/mats-berg'],
  '/find': ['/find?q=tide'],
  '/t/:session': ['/t/tide-api', ...moreThreads],
  '/t/:session/agents/:id': ['/t/accessibility/agents/forms'],
  '/settings/:group?': ['/settings', ...settingsGroups.map(({ id }) => `/settings/${id}`)],
  '/organiser': ['/organiser', '/organiser?view=inbox'],
  '/organiser/note': ['/organiser/note?path=next-actions.org&at=4'],
  '/doc': ['/doc?path=/home/ada/harbour/docs/tide-tables.md'],
};

function addressesOf(path: string): string[] {
  const addresses = sampleAddresses[path];
  if (!addresses && path.includes(':')) throw new Error(`Add a sample address for the route ${path}.`);
  return addresses ?? [path];
}

const paths = routes.flatMap(({ children = [] }) => children).map(({ path = '' }) => `/${path}`);

/** An address for every screen of the route table. The routes without a screen share a page, so one stands for all. */
export const addresses = [
  ...paths.filter((path) => path !== '/*' && hasScreen(path)).flatMap(addressesOf),
  ...paths.filter((path) => !hasScreen(path)).slice(0, 1),
];

/** The addresses without the further threads, for a walk in which no thread has any content. */
export const oneOfEachScreen = addresses.filter((address) => !moreThreads.includes(address));
