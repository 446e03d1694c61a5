import { type ComponentType, Suspense } from 'react';
import { Outlet } from 'react-router';
import { BootScreen } from '~/shell/brand/BootScreen';
import { DemoBar } from '~/shell/start/DemoBar';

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
};

export const layers = order.flatMap((name) => {
  const layer = places[name];
  return layer ? [{ name, ...layer }] : [];
});
