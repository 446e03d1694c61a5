import { useEffect } from 'react';
import { showTextFile, useShownTextFile } from '~/core/files/textFile';
import { ViewerHost } from '~/files/viewer/ViewerHost';
import { lazyPart } from '~/lib/async/lazyPart';
import { resumeWaitingVideos } from '~/media/practice/video/waitingVideos';
import { WhatsNewGate } from '~/news/WhatsNewGate';
import { AskKeySlot } from '~/shell/ask/AskKeySlot';
import { BarsController } from '~/shell/bars/BarsController';
import { isBubble } from '~/shell/bubble/bubble';
import { FollowStage } from '~/shell/mirror/FollowStage';
import { NativeNoticeMirror } from '~/shell/notices/NativeNoticeMirror';
import { NoticeStack } from '~/shell/notices/NoticeStack';
import { ShellSigninBanner } from '~/shell/notices/ShellSigninBanner';
import { WelcomeNoteDialog } from '~/shell/pairing/WelcomeNoteDialog';
import { SignOutNote } from '~/shell/profile/SignOutNote';
import { AppEffects } from '~/shell/start/AppEffects';
import { useIdlePreload } from '~/shell/start/firstContent';
import { HeaderTitleReporter } from '~/shell/start/HeaderTitleReporter';
import { startListenLog } from '~/speech/dictation/mic/hearingResults';
import { WebSpeechOutput } from '~/speech/output/webSpeakHere';
import { HeardUndoToast } from '~/speech/store/HeardUndoToast';

const LazyTextFileSheet = lazyPart(async () => (await import('~/files/chips/TextFileSheet')).TextFileSheet);

/** Shows the requested text file, if any, until a notification opens another page under it. */
function TextFileHost({ path }: Pick<OverlaysProps, 'path'>) {
  const file = useShownTextFile();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it belongs to the page that it was opened on
  useEffect(() => () => showTextFile(null), [path]);
  return file && <LazyTextFileSheet key={JSON.stringify([file.session, file.path, file.line])} file={file} />;
}

interface OverlaysProps {
  /** The current path. */
  path: string;
  /** The device is paired, and this is not the demo. */
  hasServer: boolean;
}

/** Most screens lead to conversations. */
const loadThreadScreen = async () => {
  await import('./screens/thread');
  await (await import('~/conversation/parts/fileParts')).loadFileParts();
};

/** The app-wide overlays and effects, in document order. Loaded once the first screen shows its content. */
export default function Overlays({ path, hasServer }: OverlaysProps) {
  useEffect(startListenLog, []);
  useIdlePreload(hasServer ? loadThreadScreen : undefined);
  useEffect(() => {
    if (hasServer) resumeWaitingVideos();
  }, [hasServer]);
  // Home lists by itself what waits for the user, and nobody should be disturbed while pairing.
  return (
    <>
      <AppEffects />
      <FollowStage />
      {hasServer && <AskKeySlot />}
      <TextFileHost path={path} />
      <ViewerHost />
      {hasServer && !['/', '/pairing', '/welcome'].includes(path) && <ShellSigninBanner />}
      <NoticeStack replies={path !== '/' && path !== '/pairing'} />
      <NativeNoticeMirror />
      <HeardUndoToast />
      {path !== '/welcome' && <SignOutNote floating />}
      {hasServer && <WebSpeechOutput />}
      <HeaderTitleReporter key={path} />
      {hasServer && path !== '/pairing' && <WelcomeNoteDialog />}
      <WhatsNewGate path={path} />
      {!isBubble() && <BarsController />}
    </>
  );
}
