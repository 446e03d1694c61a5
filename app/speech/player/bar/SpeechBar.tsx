/*
 * Decides which speech control is drawn and where, and holds the state that the controls share:
 * whether the sheet is open and whether the user set the song aside. Hooks gather the reply,
 * errors, song and music into a `BarSituation`, `barFace` turns that into one face, and the
 * matching lazy component is rendered. In a conversation the bar goes through a portal into the
 * slot from context. The sheet and the phone's card are rendered beside it, outside that slot.
 */
import { use, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { nowPlayingShown, useMusicPoll } from '~/core/api/media/nowPlaying';
import { isNative } from '~/core/device/bridge';
import { lazyPart } from '~/lib/async/lazyPart';
import { useRootClass } from '~/lib/dom/classNames';
import { useIdlePreload } from '~/shell/start/firstContent';
import { Toast } from '~/shell/ui/feedback/Toast';
import { useTapGuard } from '~/shell/ui/useTapGuard';
import { ReplayBelowContext } from '~/speech/player/playerSlots';
import type { KeepReadingControl } from '~/speech/player/ReadingPopups';
import { useOpenThread, useShownReply } from '~/speech/player/useShownReply';
import { songIdentity } from '~/speech/song/state/playingSong';
import { useSong } from '~/speech/song/useSong';
import { setSpeechBarShown, speechErrors } from '~/speech/store/speech';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import { type BarSituation, barFace, isMusicOnly, offersSong } from './barFace';
import { lookUpFinished } from './finishedReply';

const LazyMainBar = lazyPart(async () => (await import('./MainBar')).MainBar);
const LazyReplayStrip = lazyPart(async () => (await import('./ReplayStrip')).ReplayStrip);
const LazyNativePlayerCard = lazyPart(async () => (await import('./NativePlayerCard')).NativePlayerCard);
const LazySongBar = lazyPart(async () => (await import('~/speech/song/bar/SongBar')).SongBar);
const LazyVoiceMusicBar = lazyPart(async () => (await import('~/speech/song/bar/VoiceMusicBar')).VoiceMusicBar);
const LazySpeechSheet = lazyPart(async () => (await import('~/speech/sheet/SpeechSheet')).SpeechSheet);

/**
 * Only the two reply faces are fetched ahead here; the song, music and phone card parts are left
 * out.
 */
const loadBar = () => Promise.all([LazyMainBar.load(), LazyReplayStrip.load()]);
const loadBarAndSheet = () => Promise.all([loadBar(), LazySpeechSheet.load()]);

/** Whether the bar's full controls are open. They close by themselves when there is no reply to control. */
function useBarSheet(hasReply: boolean) {
  const { resetTurns } = useSpeechActions();
  const [wanted, setWanted] = useState(false);
  // Set during render so that the wish is forgotten with the reply. If it stayed, the sheet would
  // open by itself when the next reply came. `isOpen` tests `hasReply` too, so this pass is
  // already right.
  if (wanted && !hasReply) setWanted(false);
  const isOpen = wanted && hasReply;
  const close = () => setWanted(false);
  const open = () => {
    resetTurns();
    setWanted(true);
  };
  return { isOpen, open, close, toggle: isOpen ? close : open };
}

export type BarSheet = ReturnType<typeof useBarSheet>;

/** The song beside the replies, which the user may set aside to see the reply's player. The next song comes back. */
function useSongChoice() {
  const song = useSong();
  const identity = song ? songIdentity(song) : undefined;
  const [asideFor, setAsideFor] = useState<string>();
  // Without this, a song that went away and came back would still be set aside.
  if (asideFor !== undefined && !song) setAsideFor(undefined);
  // With no song both sides end up undefined and this says `aside`, but the next line then reports
  // `none`.
  const shown = asideFor === identity ? 'aside' : 'playing';
  const state: BarSituation['song'] = song ? shown : 'none';
  return { song, state, setAside: () => setAsideFor(identity), show: () => setAsideFor(undefined) };
}

/** Tells the rest of the page whether the bar is up. */
function useBarFlag(sheetOpen: boolean): void {
  // The hook is called first and `sheetOpen` joined after it, since a hook behind a short-circuit
  // would be skipped on some renders. An error or a song alone does not count as the bar being up.
  const shown = useSpeech(({ now, finished }) => now?.live === true || finished !== null) || sheetOpen;
  useEffect(() => setSpeechBarShown(shown), [shown]);
  // Kept apart from the effect above, so that a change of `shown` does not report false in
  // between.
  useEffect(() => () => setSpeechBarShown(false), []);
}

interface SpeechBarProps {
  /** The thread that the page shows. */
  here?: string;
  keep?: KeepReadingControl;
  onReading?: () => void;
  readingExpanded?: boolean;
}

/** The docked control for replies that are read aloud. In a conversation it draws itself under the composer. */
export function SpeechBar({ here, keep, onReading, readingExpanded }: SpeechBarProps) {
  // Null means there is no conversation around the bar. Any other value counts as in a thread,
  // though a falsy one still leaves the bar drawn in place.
  const slot = use(ReplayBelowContext);
  const inThread = slot !== null;
  const reply = useShownReply(inThread);
  const { live, finished, session } = reply;
  const error = useSpeech((state) => state.error);
  const failed = error !== '';
  const musicOnly = useSpeech(({ now }) => isMusicOnly(now));
  const sheet = useBarSheet(live || finished !== null);
  const songChoice = useSongChoice();
  const [music, setMusic] = useMusicPoll(musicOnly && !sheet.isOpen);

  const situation: BarSituation = {
    live,
    failed,
    inThread,
    finished: finished !== null,
    sheetOpen: sheet.isOpen,
    song: songChoice.state,
    music: musicOnly && nowPlayingShown(music?.data.now),
  };
  // Take a finished reply with no song, music or error: outside a thread the face is `strip`, in
  // one it is `main`. An error turns the strip into `main`, and an error with nothing to offer
  // gives `none`, where the toast shows it.
  const face = barFace(situation);
  const steersReply = face === 'main' || face === 'strip';
  // Two empty values would be equal, so `here` must be set before it can match.
  const isHere = Boolean(here) && here === session;
  const replayOf = session || here;
  // The phone's card gets the control only for this thread's live reply, while the main bar in a
  // silent thread is given `keep` itself.
  const liveKeep = live && isHere ? keep : undefined;
  const toolsRow = face === 'main' && !live && inThread && !failed && isHere && !offersSong(situation);

  useRootClass('player-tools', toolsRow);
  useEffect(speechErrors.show, []);
  useBarFlag(sheet.isOpen);
  // While the page is idle the bar is fetched, so that a reply shows at once; and once that shows, its sheet.
  useIdlePreload(steersReply ? loadBarAndSheet : loadBar);
  // Resolves the reply before a press needs it; a rerun for the same `endedAt` shares the cached
  // lookup.
  useEffect(() => {
    if (finished && !live) void lookUpFinished(finished);
  }, [finished, live]);

  const navigateTo = useOpenThread();
  // The guard follows the session while something is drawn and gets `false` otherwise, so it
  // notices a new session as well as a bar that has just appeared.
  const { guarded } = useTapGuard(face !== 'none' && session);
  const openThread = () =>
    guarded(() => {
      sheet.close();
      navigateTo(session, reply.knownTitle);
    });

  const bar = (
    <>
      {face === 'none' && error && (
        <Toast failed testId="speech-error">
          {error}
        </Toast>
      )}
      {face === 'song' && songChoice.song && (
        <LazySongBar song={songChoice.song} inThread onReply={finished ? songChoice.setAside : undefined} />
      )}
      {face === 'music' && music && <LazyVoiceMusicBar music={music} onAnswer={setMusic} />}
      {face === 'strip' && finished && (
        <LazyReplayStrip reply={finished} title={reply.title} replayOf={replayOf} sheet={sheet} />
      )}
      {face === 'main' && (
        <LazyMainBar
          reply={reply}
          replayOf={replayOf}
          isHere={isHere}
          inThread={inThread}
          toolsRow={toolsRow}
          sheet={sheet}
          onOpenThread={here ? undefined : openThread}
          songAside={offersSong(situation) ? songChoice.song : null}
          onShowSong={songChoice.show}
          keep={inThread && !live ? keep : liveKeep}
          readingExpanded={readingExpanded}
          onReading={onReading}
        />
      )}
    </>
  );

  return (
    <>
      {slot ? createPortal(bar, slot) : bar}
      {sheet.isOpen && steersReply && (
        <LazySpeechSheet
          title={reply.title}
          session={session || null}
          inHere={isHere}
          replayOf={replayOf}
          keep={keep}
          onOpen={openThread}
          onClose={sheet.close}
        />
      )}
      {isNative() && <LazyNativePlayerCard reply={reply} replayOf={replayOf} keep={liveKeep} />}
    </>
  );
}
