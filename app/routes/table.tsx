import { type ComponentType, lazy } from 'react';
import { matchPath, type RouteObject } from 'react-router';
import { loadScreenTexts, type TextKey } from '~/i18n/runtime';
import { loadShownCode } from '~/lib/async/lazyPart';
import { BootScreen } from '~/shell/brand';
import { hasScreen } from '~/shell/nav/hasScreen';
import { isFirstScreenShown } from '~/shell/start/bootCover';
import { PageFailed } from './PageFailed';
import { AppRoot, type RouteHandle, rootLoader } from './root';
import { UnknownRoute } from './UnknownRoute';

interface Screen {
  path: string;
  /** The screen works without a server, or handles that itself. All others redirect an unpaired device to pairing. */
  open?: boolean;
  /** It shows what all servers have together. */
  showsAll?: boolean;
  /** Imports the screen's module when it is first opened. */
  load?: () => Promise<{ default: ComponentType }>;
  /** All its texts are among those that the start brings. The others wait for theirs too. */
  hasTexts?: boolean;
  /** The page's title, for a route without a screen. */
  title?: TextKey;
}

/** Every route of the app. */
const screens: Record<string, Screen> = {
  home: { path: '', showsAll: true, hasTexts: true, load: () => import('./screens/home') },
  threads: { path: 'threads', showsAll: true, hasTexts: true, load: () => import('./screens/threads') },
  chats: { path: 'chats', showsAll: true, hasTexts: true, load: () => import('./screens/chats') },
  messages: { path: 'messages', showsAll: true, hasTexts: true, load: () => import('./screens/messages') },
  people: { path: 'people', load: () => import('./screens/people') },
  'people-review': { path: 'people/review', title: 'people.reviewTitle' },
  person: { path: 'people/:id', load: () => import('./screens/person') },
  mail: { path: 'mail-view', title: 'nav.mail' },
  'mail-thread': { path: 'mail-view/:thread', title: 'nav.mail' },
  search: { path: 'find', open: true, load: () => import('./screens/search') },
  thread: { path: 't/:session', open: true, hasTexts: true, load: () => import('./screens/thread') },
  agent: { path: 't/:session/agents/:id', open: true, load: () => import('./screens/agent') },
  new: { path: 'new', open: true, hasTexts: true, load: () => import('./screens/newChat') },
  project: { path: 'project', hasTexts: true, load: () => import('./screens/project') },
  share: { path: 'share', load: () => import('./screens/share') },
  settings: { path: 'settings/:group?', open: true, load: () => import('./screens/settings/settings') },
  voice: { path: 'settings/voice', open: true, load: () => import('./screens/settings/voice') },
  harnesses: { path: 'settings/agents', load: () => import('./screens/settings/harnesses') },
  presets: { path: 'settings/presets', load: () => import('./screens/settings/presets') },
  projects: { path: 'settings/projects', title: 'settings.projectFolders' },
  'contacts-settings': { path: 'settings/contacts', title: 'settings.contacts' },
  bridges: { path: 'settings/bridges', load: () => import('./screens/settings/bridges') },
  personas: { path: 'settings/personas', load: () => import('./screens/settings/personas') },
  prompts: { path: 'settings/prompts-view', load: () => import('./screens/settings/prompts') },
  models: { path: 'settings/models-view', load: () => import('./screens/settings/models') },
  services: { path: 'settings/services-view', load: () => import('./screens/settings/services') },
  'people-access': { path: 'settings/people-view', title: 'peopleAccess.title' },
  'mail-setup': { path: 'settings/mail-view', title: 'mailSetup.title' },
  devices: { path: 'settings/devices', open: true, load: () => import('./screens/settings/devices') },
  about: { path: 'about', open: true, load: () => import('./screens/settings/about') },
  digests: { path: 'digests', title: 'digest.digests' },
  digest: { path: 'digests/:n', title: 'digest.digest' },
  pairing: { path: 'pairing', open: true, load: () => import('./screens/pairing') },
  approve: { path: 'approve', open: true, load: () => import('./screens/approve') },
  welcome: { path: 'welcome', open: true, hasTexts: true, load: () => import('./screens/welcome') },
  device: { path: 'device', open: true, load: () => import('./screens/settings/localServer') },
  org: { path: 'organiser', load: () => import('./screens/organiser') },
  media: { path: 'media', load: () => import('./screens/media') },
  'music-log': { path: 'music-log', load: () => import('./screens/musicLog') },
  // Rendered by the overlays, because the map can stay mounted after this route is left.
  maps: { path: 'maps', open: true },
  trip: { path: 'trip/:token', open: true, title: 'trip.title' },
  note: { path: 'organiser/note', load: () => import('./screens/note') },
  doc: { path: 'doc', load: () => import('./screens/doc') },
  docs: { path: 'docs', title: 'docs.indexTitle' },
  files: { path: 'files-view', title: 'files.title' },
  'org-setup': { path: 'organiser/setup', title: 'org.settings' },
  audio: { path: 'audio-mode', hasTexts: true, load: () => import('./screens/audioMode') },
};

const NoScreenPage = lazy(async () => ({ default: (await import('./NoScreenPage')).NoScreenPage }));

/** Downloads the code of a screen, and its texts. */
async function loadScreen({ load, hasTexts }: Screen) {
  const texts = hasTexts ? undefined : loadScreenTexts();
  const screen = await load?.();
  await texts;
  return screen ?? { default: () => null };
}

function renderScreen(screen: Screen) {
  const { path, title } = screen;
  // Keyed, because the router would otherwise keep one page's state for the next.
  if (title && !hasScreen(`/${path}`)) return <NoScreenPage key={path} title={title} />;
  if (!screen.load) return null;
  const load = () => loadScreen(screen);
  // The page that is open stays until the next one has loaded. At the start there is none.
  const Loaded = lazy(() => (isFirstScreenShown() ? loadShownCode(load) : load()));
  return <Loaded />;
}

function routeOf([name, screen]: [string, Screen]): RouteObject {
  const { path, open = false, showsAll = false } = screen;
  const route = {
    id: `routes/${name}`,
    element: renderScreen(screen),
    errorElement: <PageFailed />,
    handle: { needsServer: !open, showsAll } satisfies RouteHandle,
  };
  return path ? { ...route, path } : { ...route, index: true };
}

export const routes: RouteObject[] = [
  {
    id: 'root',
    element: <AppRoot />,
    errorElement: <PageFailed />,
    hydrateFallbackElement: <BootScreen />,
    loader: rootLoader,
    shouldRevalidate: () => false,
    children: [...Object.entries(screens).map(routeOf), { path: '*', element: <UnknownRoute /> }],
  },
];

/** Starts downloading the screen of a path, before the router is ready to ask for it. */
export function preloadScreen(pathname: string): void {
  const screen = Object.values(screens).find(({ path }) => path && matchPath(path, pathname));
  // The route reports a failure when it loads the screen itself.
  if (screen) loadScreen(screen).catch(() => {});
}
