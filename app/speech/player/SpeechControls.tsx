/*
 * Stacks the docked thread, the listen, song and speech bars, their popups and the answer chips at
 * the foot of a page. SpeechControls reads the speech and song stores and decides what may show;
 * the small wrappers around it subscribe to their own state and render nothing while it is absent.
 * The listen bar, song bar and chips come through dynamic imports. One popup state links the
 * speech bar to the keep-reading popup, which also holds back the up-next popup while it shows.
 */
import { createElement, use, useEffect, useState } from 'react';
import { lazyPart } from '~/lib/async/lazyPart';
import { useRootClass } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { useOrgListen } from '~/speech/listen/useOrgListen';
import { useSong } from '~/speech/song/useSong';
import { speechBarShown } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { SpeechBar } from './bar/SpeechBar';
import { closeTalkDock, ReplayBelowContext, TalkDockContext, useTalkDock } from './playerSlots';
import {
  type KeepReadingControl,
  KeepReadingPopup,
  type UpNextEntry,
  UpNextPopup,
  useKeepReadingPopup,
} from './ReadingPopups';
import './SpeechControls.css';

const LazyListenBar = lazyPart(async () => (await import('~/speech/listen/ListenBar')).ListenBar);
const LazyDockedSongBar = lazyPart(async () => (await import('~/speech/song/bar/SongBar')).DockedSongBar);
const LazyMiniChips = lazyPart(async () => (await import('./chips/MiniChips')).MiniChips);

/** A second conversation over the page. On that thread's own page it closes. */
function TalkDock({ here }: { here?: string }) {
  const ThreadDock = use(TalkDockContext);
  const target = useTalkDock();
  // With target session "a" and here "a" this is true, so the dock is hidden in this same render,
  // before the effect below clears the target.
  const arrived = target !== null && target.session === here;
  useEffect(() => {
    if (arrived) closeTalkDock();
  }, [arrived]);
  const shown = ThreadDock !== null && target !== null && !arrived;
  useRootClass('talk-docked', shown);
  if (!shown) return null;
  // Keying by session mounts a fresh dock when the target changes to another thread, so no state
  // carries over between conversations.
  return createElement(ThreadDock, { ...target, key: target.session, onClose: closeTalkDock });
}

function ListenBarWhileReading() {
  const { st } = useOrgListen();
  return st && st.state !== 'idle' && <LazyListenBar />;
}

function SongBarWhilePlaying() {
  const song = useSong();
  return song && <LazyDockedSongBar song={song} />;
}

/** The chips stay mounted from their first use, since an Undo may outlast the reply. */
function AnswerChips({ here, overThread }: { here?: string; overThread: boolean }) {
  // A missing reply, an ended one and an empty session all become undefined, so the check below
  // has one absent value to test.
  const session = useSpeech(({ now }) => (now?.live && now.session) || undefined);
  const answers = useSpeech(({ now }) => now?.answers);
  const live = session !== undefined && session !== here;
  const [used, setUsed] = useState(false);
  // Setting state during render makes React render again at once; the !used guard stops that from
  // looping.
  if (live && !used) setUsed(true);
  return used && <LazyMiniChips session={session} live={live} overThread={overThread} answers={answers} />;
}

interface SpeechControlsProps {
  /** The thread that the page shows. */
  here?: string;
  keep?: KeepReadingControl;
  upNext?: UpNextEntry;
}

/** The players and their popups, stacked at the foot of a page. */
export function SpeechControls({ here, keep, upNext }: SpeechControlsProps) {
  const inThread = use(ReplayBelowContext) !== null;
  const idle = useSpeech(({ now, error }) => !now?.live && !error);
  const popup = useKeepReadingPopup(keep);
  // Holds the key of the closed entry rather than a flag, so a later entry with another key still
  // shows.
  const [dismissedKey, setDismissedKey] = useState<string>();
  const song = useSong();
  // The store hook stands first because || would skip it whenever a song plays, and hooks must run
  // in every render.
  const hasPlayer = useStore(speechBarShown) || song !== null;
  useRootClass('player-docked', hasPlayer);

  return (
    <div className="speech-controls">
      <TalkDock here={here} />
      <ListenBarWhileReading />
      {/* In a thread that is silent, the speech bar shows the song itself. */}
      {!(inThread && idle) && <SongBarWhilePlaying />}
      {keep && popup.shown && <KeepReadingPopup keep={keep} popup={popup} />}
      {upNext && upNext.key !== dismissedKey && !popup.shown && (
        <UpNextPopup entry={upNext} onClose={() => setDismissedKey(upNext.key)} />
      )}
      <AnswerChips here={here} overThread={inThread || here !== undefined} />
      <SpeechBar here={here} keep={keep} readingExpanded={popup.shown} onReading={popup.onBarKey} />
    </div>
  );
}
