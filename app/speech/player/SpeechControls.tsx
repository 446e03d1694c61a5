import { createElement, use, useEffect, useState } from 'react';
import { useRootClass } from '~/lib/dom/useRootClass';
import { LazyDockedSongBar } from '~/speech/song/lazyBars';
import { useOrgListen } from '~/speech/store/orgListen/useOrgListen';
import { useSpeech } from '~/speech/store/useSpeech';
import { SpeechBar } from './bar/SpeechBar';
import { LazyListenBar, LazyMiniChips } from './lazyParts';
import type { KeepReadingControl } from './popups/KeepReadingSwitch';
import { KeepReadingPopup, type UpNextEntry, UpNextPopup, useKeepReadingPopup } from './popups/ReadingPopups';
import { ReplayBelowContext } from './ReplayBelowContext';
import { TalkDockContext } from './TalkDockContext';
import { closeTalkDock, useTalkDock } from './talkDock';
import './SpeechControls.css';

/** A second conversation over the page. On that thread's own page it closes. */
function TalkDock({ here }: { here?: string }) {
  const ThreadDock = use(TalkDockContext);
  const target = useTalkDock();
  const arrived = target !== null && target.session === here;
  useEffect(() => {
    if (arrived) closeTalkDock();
  }, [arrived]);
  const shown = ThreadDock !== null && target !== null && !arrived;
  useRootClass('talk-docked', shown);
  if (!shown) return null;
  return createElement(ThreadDock, { ...target, key: target.session, onClose: closeTalkDock });
}

function ListenBarWhileReading() {
  const { st } = useOrgListen();
  return st && st.state !== 'idle' && <LazyListenBar />;
}

/** The chips stay mounted from their first use, since an Undo may outlast the reply. */
function AnswerChips({ here }: { here?: string }) {
  const session = useSpeech(({ now }) => (now?.live && now.session) || undefined);
  const answers = useSpeech(({ now }) => now?.answers);
  const live = session !== undefined && session !== here;
  const [used, setUsed] = useState(false);
  if (live && !used) setUsed(true);
  return used && <LazyMiniChips session={session} live={live} answers={answers} />;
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
  const [dismissedKey, setDismissedKey] = useState<string>();

  return (
    <div className="speech-controls">
      <TalkDock here={here} />
      <ListenBarWhileReading />
      {/* In a thread that is silent, the speech bar shows the song itself. */}
      {!(inThread && idle) && <LazyDockedSongBar />}
      {keep && popup.shown && <KeepReadingPopup keep={keep} popup={popup} />}
      {upNext && upNext.key !== dismissedKey && !popup.shown && (
        <UpNextPopup entry={upNext} onClose={() => setDismissedKey(upNext.key)} />
      )}
      <AnswerChips here={here} />
      <SpeechBar here={here} keep={keep} readingExpanded={popup.shown} onReading={popup.onBarKey} />
    </div>
  );
}
