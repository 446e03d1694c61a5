import { type ComponentType, lazy } from 'react';
import type { RouteObject } from 'react-router';
import type { TextKey } from '~/i18n/runtime';
import { BootScreen } from '~/shell/brand/BootScreen';
import { PageFailed } from './PageFailed';
import { AppRoot, type RouteHandle, rootLoader } from './root';
import { UnknownPlace } from './UnknownPlace';

interface Screen {
  path: string;
  /** The screen makes sense without a server, or deals with it itself; the others lead to the pairing page. */
  open?: boolean;
  /** Brings the screen, the first time that it is opened. */
  load?: () => Promise<{ default: ComponentType }>;
  /** What a screen is called that does not exist yet. */
  title?: TextKey;
}

/** Every place of the app and the screen that shows it. */
const screens: Record<string, Screen> = {
  home: { path: '', load: () => import('./home') },
  threads: { path: 'threads', load: () => import('./threads') },
  chats: { path: 'chats', load: () => import('./chats') },
  messages: { path: 'messages', title: 'nav.messages' },
  people: { path: 'people', title: 'people.title' },
  'people-review': { path: 'people/review', title: 'people.reviewTitle' },
  person: { path: 'people/:id', title: 'people.title' },
  mail: { path: 'mail-view', title: 'nav.mail' },
  'mail-thread': { path: 'mail-view/:thread', title: 'nav.mail' },
  search: { path: 'find', open: true, title: 'nav.search' },
  thread: { path: 't/:session', open: true, load: () => import('./thread') },
  agent: { path: 't/:session/agents/:id', open: true, title: 'thread.bgStrip.agent' },
  new: { path: 'new', open: true, title: 'home.newChat' },
  project: { path: 'project', title: 'threads.menuProject' },
  share: { path: 'share', title: 'share.title' },
  settings: { path: 'settings/:group?', open: true, title: 'settings.title' },
  voice: { path: 'settings/voice', open: true, title: 'settings.voice' },
  harnesses: { path: 'settings/agents', title: 'settings.codingAgents' },
  presets: { path: 'settings/presets', title: 'settings.presets' },
  projects: { path: 'settings/projects', title: 'settings.projectFolders' },
  'contacts-settings': { path: 'settings/contacts', title: 'settings.contacts' },
  bridges: { path: 'settings/bridges', title: 'bridges.title' },
  personas: { path: 'settings/personas', title: 'personas.title' },
  prompts: { path: 'settings/prompts-view', title: 'prompts.title' },
  models: { path: 'settings/models-view', title: 'models.title' },
  services: { path: 'settings/services-view', title: 'services.title' },
  'people-access': { path: 'settings/people-view', title: 'peopleAccess.title' },
  'mail-setup': { path: 'settings/mail-view', title: 'mailSetup.title' },
  devices: { path: 'settings/devices', open: true, title: 'devices.title' },
  about: { path: 'about', open: true, title: 'about.title' },
  digests: { path: 'digests', title: 'digest.digests' },
  digest: { path: 'digests/:n', title: 'digest.digest' },
  pairing: { path: 'pairing', open: true, load: () => import('./pairing') },
  approve: { path: 'approve', open: true, title: 'pairAsk.approveTitle' },
  welcome: { path: 'welcome', open: true, load: () => import('./welcome') },
  device: { path: 'device', open: true, title: 'device.title' },
  org: { path: 'organiser', title: 'org.organiser' },
  media: { path: 'media', title: 'nav.media' },
  'music-log': { path: 'music-log', title: 'musicLog.title' },
  // The root draws the map, which can outlive this place.
  maps: { path: 'maps', open: true },
  trip: { path: 'trip/:token', open: true, title: 'trip.title' },
  note: { path: 'organiser/note', title: 'org.kindNote' },
  doc: { path: 'doc', title: 'nav.documents' },
  docs: { path: 'docs', title: 'docs.indexTitle' },
  files: { path: 'files-view', title: 'files.title' },
  'org-setup': { path: 'organiser/setup', title: 'org.settings' },
  audio: { path: 'audio-mode', title: 'nav.audioMode' },
};

const NotBuiltPage = lazy(async () => ({ default: (await import('./NotBuiltPage')).NotBuiltPage }));

function drawScreen({ load, title }: Screen) {
  if (!load) return title ? <NotBuiltPage title={title} /> : null;
  const Loaded = lazy(load);
  return <Loaded />;
}

function routeOf([name, screen]: [string, Screen]): RouteObject {
  const { path, open = false } = screen;
  const route = {
    id: `routes/${name}`,
    element: drawScreen(screen),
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
    children: [...Object.entries(screens).map(routeOf), { path: '*', element: <UnknownPlace /> }],
  },
];
