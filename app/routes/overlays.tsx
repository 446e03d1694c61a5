import { lazy, Suspense } from 'react';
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

const TextFileSheet = lazy(async () => ({
  default: (await import('~/files/chips/TextFileSheet')).TextFileSheet,
}));

// Stands in for the map until it is built.
const MapScreen = ({ hidden }: { hidden: boolean }) => !hidden && <NotBuiltPage title="nav.map" />;

/** Pages that list the threads show by themselves what is new in them. */
const listsReplies = ['/', '/threads', '/pairing'];
/** The home page lists the requests to sign in itself. */
const withoutSignins = ['/', '/pairing', '/welcome'];

interface OverlaysProps {
  /** The page that shows. */
  path: string;
  /** The device is paired, and this is not the demo. */
  hasServer: boolean;
}

/** What lies behind and over every page, in the order of the document. */
export default function Overlays({ path, hasServer }: OverlaysProps) {
  return (
    <>
      <KeptMapScreen Screen={MapScreen} tripKept={false} />
      {isBubble() && <BubbleGuard />}
      <AppEffects />
      <FollowStage />
      <AndroidBackKey />
      <AskKeySlot />
      <Suspense>
        <TextFileHost Sheet={TextFileSheet} />
      </Suspense>
      <ThreadLinkInterceptor />
      <NoticeStack replies={!listsReplies.includes(path)} />
      <NativeNoticeMirror />
      <HeaderTitleReporter />
      {hasServer && !withoutSignins.includes(path) && <ShellSigninBanner />}
      {hasServer && path !== '/pairing' && <WelcomeNoteDialog />}
      {!isBubble() && <BarsController />}
    </>
  );
}
