import { type ComponentType, lazy } from 'react';
import { matchPath, type RouteObject } from 'react-router';
import type { TextKey } from '~/i18n/runtime';
import { BootScreen } from '~/shell/brand/BootScreen';
import { hasScreen } from '~/shell/nav/hasScreen';
import { PageFailed } from './PageFailed';
import { AppRoot, type RouteHandle, rootLoader } from './root';
import { UnknownRoute } from './UnknownRoute';

interface Screen {
  path: string;
  /** The screen works without a server, or handles that itself. All others redirect an unpaired device to pairing. */
  open?: boolean;
  /** Imports the screen's module when it is first opened. */
  load?: () => Promise<{ default: ComponentType }>;
  /** The page's title, for a route without a screen. */
  title?: TextKey;
}

/** Every route of the app. */
const screens: Record<string, Screen> = {
  home: { path: '', load: () => import('./home') },
  threads: { path: 'threads', load: () => import('./threads') },
  chats: { path: 'chats', load: () => import('./chats') },
  messages: { path: 'messages', load: () => import('./messages') },
  people: { path: 'people', load: () => import('./people') },
  'people-review': { path: 'people/review', title: 'people.reviewTitle' },
  person: { path: 'people/:id', load: () => import('./person') },
  mail: { path: 'mail-view', title: 'nav.mail' },
  'mail-thread': { path: 'mail-view/:thread', title: 'nav.mail' },
  search: { path: 'find', open: true, load: () => import('./search') },
  thread: { path: 't/:session', open: true, load: () => import('./thread') },
  agent: { path: 't/:session/agents/:id', open: true, load: () => import('./agent') },
  new: { path: 'new', open: true, load: () => import('./newChat') },
  project: { path: 'project', load: () => import('./project') },
  share: { path: 'share', load: () => import('./share') },
  settings: { path: 'settings/:group?', open: true, load: () => import('./settings') },
  voice: { path: 'settings/voice', open: true, load: () => import('./voice') },
  harnesses: { path: 'settings/agents', load: () => import('./harnesses') },
  presets: { path: 'settings/presets', load: () => import('./presets') },
  projects: { path: 'settings/projects', title: 'settings.projectFolders' },
  'contacts-settings': { path: 'settings/contacts', title: 'settings.contacts' },
  bridges: { path: 'settings/bridges', load: () => import('./bridges') },
  personas: { path: 'settings/personas', load: () => import('./personas') },
  prompts: { path: 'settings/prompts-view', load: () => import('./prompts') },
  models: { path: 'settings/models-view', load: () => import('./models') },
  services: { path: 'settings/services-view', load: () => import('./services') },
  'people-access': { path: 'settings/people-view', title: 'peopleAccess.title' },
  'mail-setup': { path: 'settings/mail-view', title: 'mailSetup.title' },
  devices: { path: 'settings/devices', open: true, load: () => import('./devices') },
  about: { path: 'about', open: true, load: () => import('./about') },
  digests: { path: 'digests', title: 'digest.digests' },
  digest: { path: 'digests/:n', title: 'digest.digest' },
  pairing: { path: 'pairing', open: true, load: () => import('./pairing') },
  approve: { path: 'approve', open: true, load: () => import('./approve') },
  welcome: { path: 'welcome', open: true, load: () => import('./welcome') },
  device: { path: 'device', open: true, load: () => import('./localServer') },
  org: { path: 'organiser', load: () => import('./organiser') },
  media: { path: 'media', load: () => import('./media') },
  'music-log': { path: 'music-log', load: () => import('./musicLog') },
  // Rendered by the overlays, because the map can stay mounted after this route is left.
  maps: { path: 'maps', open: true },
  trip: { path: 'trip/:token', open: true, title: 'trip.title' },
  note: { path: 'organiser/note', load: () => import('./note') },
  doc: { path: 'doc', load: () => import('./doc') },
  docs: { path: 'docs', title: 'docs.indexTitle' },
  files: { path: 'files-view', title: 'files.title' },
  'org-setup': { path: 'organiser/setup', title: 'org.settings' },
  audio: { path: 'audio-mode', load: () => import('./audioMode') },
};

const NoScreenPage = lazy(async () => ({ default: (await import('./NoScreenPage')).NoScreenPage }));

function renderScreen({ path, load, title }: Screen) {
  // Keyed, because the router would otherwise keep one page's state for the next.
  if (title && !hasScreen(`/${path}`)) return <NoScreenPage key={path} title={title} />;
  if (!load) return null;
  const Loaded = lazy(load);
  return <Loaded />;
}

function routeOf([name, screen]: [string, Screen]): RouteObject {
  const { path, open = false } = screen;
  const route = {
    id: `routes/${name}`,
    element: renderScreen(screen),
    errorElement: <PageFailed />,
    handle: { needsServer: !open } satisfies RouteHandle,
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
  screen?.load?.().catch(() => {});
}
