import { type ComponentType, lazy, Suspense } from 'react';
import { matchPath, type RouteObject } from 'react-router';
import { loadScreenTexts, type TextKey } from '~/i18n/runtime';
import { loadShownCode } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { BootScreen } from '~/shell/brand';
import { covered, isFirstScreenShown, useLayoutPending } from '~/shell/start/bootCover';
import { PageFailed } from './PageFailed';
import { AppRoot, type RouteHandle, rootLoader } from './root';
import { UnknownRoute } from './UnknownRoute';

interface ScreenModule {
  default: ComponentType;
  /** When the app opens with this screen: asks for what it shows, before it renders. */
  prefetch?: (address: Location) => Promise<void>;
}

interface Screen {
  path: string;
  /** The screen works without a server, or handles that itself. All others redirect an unpaired device to pairing. */
  open?: boolean;
  /** It shows what all servers have together. */
  showsAll?: boolean;
  /** Imports the screen's module when it is first opened. */
  load?: () => Promise<ScreenModule>;
  /** All that it shows by itself is among the texts that the start brings. The others wait for theirs too. */
  hasTexts?: boolean;
  /** What the page is called in the browser's tab and history. */
  title?: TextKey;
}

/** Every route of the app. */
const screens: Record<string, Screen> = {
  home: { path: '', title: 'nav.home', showsAll: true, hasTexts: true, load: () => import('./screens/home') },
  threads: {
    path: 'threads',
    title: 'nav.threads',
    showsAll: true,
    hasTexts: true,
    load: () => import('./screens/threads'),
  },
  chats: { path: 'chats', title: 'nav.chats', showsAll: true, hasTexts: true, load: () => import('./screens/chats') },
  messages: {
    path: 'messages',
    title: 'nav.messages',
    showsAll: true,
    hasTexts: true,
    load: () => import('./screens/messages'),
  },
  people: { path: 'people', title: 'people.title', load: () => import('./screens/people') },
  'people-review': { path: 'people/review', title: 'people.reviewTitle' },
  person: { path: 'people/:id', title: 'people.title', load: () => import('./screens/person') },
  mail: { path: 'mail-view', title: 'nav.mail' },
  'mail-thread': { path: 'mail-view/:thread', title: 'nav.mail' },
  search: { path: 'find', title: 'nav.search', open: true, load: () => import('./screens/search') },
  thread: {
    path: 't/:session',
    title: 'thread.menuChat',
    open: true,
    hasTexts: true,
    load: () => import('./screens/thread'),
  },
  agent: { path: 't/:session/agents/:id', title: 'nav.agents', open: true, load: () => import('./screens/agent') },
  new: { path: 'new', title: 'home.newChat', open: true, hasTexts: true, load: () => import('./screens/newChat') },
  project: { path: 'project', title: 'nav.projects', hasTexts: true, load: () => import('./screens/project') },
  share: { path: 'share', title: 'share.title', load: () => import('./screens/share') },
  settings: {
    path: 'settings/:group?',
    title: 'settings.title',
    open: true,
    load: () => import('./screens/settings/settings'),
  },
  voice: {
    path: 'settings/voice',
    title: 'settings.voice',
    open: true,
    load: () => import('./screens/settings/voice'),
  },
  harnesses: {
    path: 'settings/agents',
    title: 'settings.codingAgents',
    load: () => import('./screens/settings/harnesses'),
  },
  presets: { path: 'settings/presets', title: 'settings.presets', load: () => import('./screens/settings/presets') },
  projects: {
    path: 'settings/projects',
    title: 'settings.projectFolders',
    load: () => import('./screens/settings/projectFolders'),
  },
  'contacts-settings': { path: 'settings/contacts', title: 'settings.contacts' },
  bridges: { path: 'settings/bridges', title: 'bridges.title', load: () => import('./screens/settings/bridges') },
  personas: { path: 'settings/personas', title: 'personas.title', load: () => import('./screens/settings/personas') },
  prompts: { path: 'settings/prompts-view', title: 'prompts.title', load: () => import('./screens/settings/prompts') },
  models: { path: 'settings/models-view', title: 'models.title', load: () => import('./screens/settings/models') },
  services: {
    path: 'settings/services-view',
    title: 'services.title',
    load: () => import('./screens/settings/services'),
  },
  'people-access': {
    path: 'settings/people-view',
    title: 'peopleAccess.title',
    load: () => import('./screens/settings/peopleAccess'),
  },
  'mail-setup': { path: 'settings/mail-view', title: 'mailSetup.title' },
  devices: {
    path: 'settings/devices',
    title: 'devices.title',
    open: true,
    load: () => import('./screens/settings/devices'),
  },
  about: { path: 'about', title: 'about.title', open: true, load: () => import('./screens/settings/about') },
  digests: { path: 'digests', title: 'digest.digests', load: () => import('./screens/digests') },
  digest: { path: 'digests/:n', title: 'digest.digest' },
  pairing: { path: 'pairing', title: 'pairAsk.approveTitle', open: true, load: () => import('./screens/pairing') },
  approve: { path: 'approve', title: 'pairAsk.approveTitle', open: true, load: () => import('./screens/approve') },
  welcome: { path: 'welcome', open: true, hasTexts: true, load: () => import('./screens/welcome') },
  device: { path: 'device', title: 'device.title', open: true, load: () => import('./screens/settings/localServer') },
  org: { path: 'organiser', title: 'services.organiser', load: () => import('./screens/organiser') },
  media: { path: 'media', title: 'nav.media', load: () => import('./screens/media') },
  'music-log': { path: 'music-log', title: 'musicLog.title', load: () => import('./screens/musicLog') },
  maps: { path: 'maps', title: 'nav.map', open: true, load: () => import('./screens/maps') },
  trip: { path: 'trip/:token', open: true, title: 'trip.title' },
  note: { path: 'organiser/note', title: 'services.organiser', load: () => import('./screens/note') },
  doc: { path: 'doc', title: 'nav.documents', load: () => import('./screens/doc') },
  docs: { path: 'docs', title: 'docs.indexTitle' },
  files: { path: 'files-view', title: 'files.title' },
  'org-setup': { path: 'organiser/setup', title: 'org.settings' },
  audio: { path: 'audio-mode', title: 'nav.audioMode', hasTexts: true, load: () => import('./screens/audioMode') },
};

const NoScreenPage = lazy(async () => ({ default: (await import('./NoScreenPage')).NoScreenPage }));

/** Downloads the code of a screen, and its texts. */
async function loadScreen({ load, hasTexts }: Screen): Promise<ScreenModule> {
  const texts = hasTexts ? undefined : loadScreenTexts();
  const screen = await load?.();
  await texts;
  return screen ?? { default: () => null };
}

const loadShownScreen = (screen: Screen) => loadShownCode(() => loadScreen(screen));

/** In place of the first screen while its code can't be loaded. The boot screen stays a little longer, in case it can. */
function FirstScreenMissing() {
  useLayoutPending(true);
  return useStore(covered) ? null : <PageFailed />;
}

async function loadFirstScreen(screen: Screen): Promise<ScreenModule> {
  try {
    const code = await loadScreen(screen);
    await code.prefetch?.(location);
    return code;
  } catch {
    const Late = lazy(() => loadShownScreen(screen));
    return {
      default: () => (
        <Suspense fallback={<FirstScreenMissing />}>
          <Late />
        </Suspense>
      ),
    };
  }
}

function renderScreen(screen: Screen) {
  const { path, title } = screen;
  // Keyed, because the router would otherwise keep one page's state for the next.
  if (!screen.load) return title && <NoScreenPage key={path} title={title} />;
  // The page that is open stays until the next one has loaded. At the start there is none.
  const Loaded = lazy(() => (isFirstScreenShown() ? loadShownScreen(screen) : loadFirstScreen(screen)));
  return <Loaded />;
}

function routeOf([name, screen]: [string, Screen]): RouteObject {
  const { path, title, open = false, showsAll = false } = screen;
  const route = {
    id: `routes/${name}`,
    element: renderScreen(screen),
    errorElement: <PageFailed />,
    handle: { title, needsServer: !open, showsAll } satisfies RouteHandle,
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
