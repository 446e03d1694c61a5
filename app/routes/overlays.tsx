import { type ComponentType, lazy, Suspense } from 'react';
import { Outlet } from 'react-router';
import { ThreadLinkInterceptor } from '~/conversation/text/ThreadLinkInterceptor';
import { BarsController } from '~/shell/bars/BarsController';
import { BootScreen } from '~/shell/brand/BootScreen';
import { BubbleGuard } from '~/shell/bubble/BubbleGuard';
import { isBubble } from '~/shell/bubble/bubble';
import { TextFileHost } from '~/shell/controls/TextFileHost';
import { AndroidBackKey } from '~/shell/nav/back/AndroidBackKey';
import { WelcomeNoteDialog } from '~/shell/pairing/WelcomeNoteDialog';
import { ShellSigninBanner } from '~/shell/signins/ShellSigninBanner';
import { DemoBar } from '~/shell/start/DemoBar';
import { HeaderTitleReporter } from '~/shell/start/HeaderTitleReporter';
import { KeptMapScreen } from '~/shell/start/KeptMapScreen';
import { NotBuiltPage } from './NotBuiltPage';

/** What decides whether a layer shows. */
interface Scene {
  path: string;
  paired: boolean;
  demo: boolean;
}

interface Layer {
  Layer: ComponentType;
  when?: (scene: Scene) => boolean;
}

const Page = () => (
  <Suspense fallback={<BootScreen />}>
    <Outlet />
  </Suspense>
);

// Stands in for the map until it is built.
const MapScreen = ({ hidden }: { hidden: boolean }) => !hidden && <NotBuiltPage title="nav.map" />;
const KeptMap = () => <KeptMapScreen Screen={MapScreen} tripKept={false} />;

const TextFileSheet = lazy(async () => ({
  default: (await import('~/conversation/files/TextFileSheet')).TextFileSheet,
}));
const TextFile = () => (
  <Suspense>
    <TextFileHost Sheet={TextFileSheet} />
  </Suspense>
);

/** The page and what lies before, beside and over it, in the order of the document. */
const order = [
  'demoBar',
  'page',
  'keptMap',
  'bubbleGuard',
  'appEffects',
  'followStage',
  'androidBackKey',
  'askKeySlot',
  'viewer',
  'textFile',
  'threadLinks',
  'notices',
  'nativeNotices',
  'heardUndo',
  'headerTitle',
  'signinBanner',
  'welcomeNote',
  'whatsNew',
  'bars',
] as const;

const places: Partial<Record<(typeof order)[number], Layer>> = {
  demoBar: { Layer: DemoBar, when: ({ demo, path }) => demo && path !== '/pairing' },
  page: { Layer: Page },
  keptMap: { Layer: KeptMap },
  textFile: { Layer: TextFile },
  threadLinks: { Layer: ThreadLinkInterceptor },
  bubbleGuard: { Layer: BubbleGuard, when: isBubble },
  androidBackKey: { Layer: AndroidBackKey },
  headerTitle: { Layer: HeaderTitleReporter },
  // The home page lists these requests itself.
  signinBanner: {
    Layer: ShellSigninBanner,
    when: ({ paired, demo, path }) => paired && !demo && !['/', '/pairing', '/welcome'].includes(path),
  },
  welcomeNote: { Layer: WelcomeNoteDialog, when: ({ paired, demo, path }) => paired && !demo && path !== '/pairing' },
  bars: { Layer: BarsController, when: () => !isBubble() },
};

export const layers = order.flatMap((name) => {
  const layer = places[name];
  return layer ? [{ name, ...layer }] : [];
});
