import { type ComponentType, lazy, Suspense } from 'react';
import { useLocation } from 'react-router';
import { ThreadLinkInterceptor } from '~/conversation/text/ThreadLinkInterceptor';
import { AskKeySlot } from '~/shell/ask/AskKeySlot';
import { BarsController } from '~/shell/bars/BarsController';
import { BubbleGuard } from '~/shell/bubble/BubbleGuard';
import { isBubble } from '~/shell/bubble/bubble';
import { TextFileHost } from '~/shell/controls/TextFileHost';
import { FollowStage } from '~/shell/follow/FollowStage';
import { AndroidBackKey } from '~/shell/nav/back/AndroidBackKey';
import { NativeNoticeMirror } from '~/shell/notices/NativeNoticeMirror';
import { NoticeStack } from '~/shell/notices/NoticeStack';
import { WelcomeNoteDialog } from '~/shell/pairing/WelcomeNoteDialog';
import { ShellSigninBanner } from '~/shell/signins/ShellSigninBanner';
import { AppEffects } from '~/shell/start/AppEffects';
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

/** Pages that list the threads show by themselves what is new in them. */
const listsReplies = ['/', '/threads', '/pairing'];
const Notices = () => <NoticeStack replies={!listsReplies.includes(useLocation().pathname)} />;

/** What lies behind and over the page, in the order of the document. */
const order = [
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
  keptMap: { Layer: KeptMap },
  textFile: { Layer: TextFile },
  threadLinks: { Layer: ThreadLinkInterceptor },
  notices: { Layer: Notices },
  nativeNotices: { Layer: NativeNoticeMirror },
  bubbleGuard: { Layer: BubbleGuard, when: isBubble },
  appEffects: { Layer: AppEffects },
  followStage: { Layer: FollowStage },
  androidBackKey: { Layer: AndroidBackKey },
  askKeySlot: { Layer: AskKeySlot },
  headerTitle: { Layer: HeaderTitleReporter },
  // The home page lists these requests itself.
  signinBanner: {
    Layer: ShellSigninBanner,
    when: ({ paired, demo, path }) => paired && !demo && !['/', '/pairing', '/welcome'].includes(path),
  },
  welcomeNote: { Layer: WelcomeNoteDialog, when: ({ paired, demo, path }) => paired && !demo && path !== '/pairing' },
  bars: { Layer: BarsController, when: () => !isBubble() },
};

const layers = order.flatMap((name) => {
  const layer = places[name];
  return layer ? [{ name, ...layer }] : [];
});

export default function Overlays({ scene }: { scene: Scene }) {
  return layers.map(({ name, Layer, when }) => (when?.(scene) ?? true) && <Layer key={name} />);
}
