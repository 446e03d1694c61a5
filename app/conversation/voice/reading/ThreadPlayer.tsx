/*
 * Draws the speech controls for the thread page, with an extra row of speed settings that shows
 * after a change of speed. The controls get this thread's queue entry, looked up in the speech
 * store, and a way to play it at once; a failure there ends as a note on the page. The row listens
 * for a window event and goes away on a swipe, its close key, a hidden speech bar or settings that
 * report they are not shown.
 */
import { use, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useThreadPage } from '~/conversation/context/pageContext';
import { sendUpNextAction } from '~/core/api/speech/speech';
import { errorText } from '~/core/model/apiError';
import { lazyPart } from '~/lib/async/lazyPart';
import { useSwipeAway } from '~/shell/gestures/useSwipeAway';
import { CloseKey } from '~/speech/player/kit/PlayerKey';
import { ReplayBelowContext } from '~/speech/player/playerSlots';
import { SpeechControls } from '~/speech/player/SpeechControls';
import { isSpeechBarShown, speechBarShown, speedChangedEvent } from '~/speech/store/speech';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import { useKeepControl } from './KeepReading';
import './reading.css';

/** A thread's place in the speech queue while another one is read, and how to play it at once. `onFail` gets the reason. */
function useUpNext(session: string, onFail: (why: string) => void) {
  const { refresh } = useSpeechActions();
  const entry = useSpeech(({ now }) =>
    now?.live && now.session !== session ? now.up_next.find((waiting) => waiting.session === session) : undefined,
  );
  const title = useSpeech(({ now }) => (entry && now ? now.title : ''));
  const [played, setPlayed] = useState('');
  const [busy, setBusy] = useState(false);
  if (!entry) return undefined;

  // The entry's id is part of the key, so a later entry of the same thread is offered again: after
  // playing `a:5`, `on` is false for `a:5` but true for `a:6`.
  const key = `${session}:${entry.id ?? ''}`;
  const playNow = async () => {
    setPlayed(key);
    setBusy(true);
    await sendUpNextAction(session, 'play').catch((error) => {
      // A key always holds a colon, so the empty string matches none and the offer comes back
      // after a failure.
      setPlayed('');
      onFail(errorText(error));
    });
    setBusy(false);
    refresh();
  };
  return { key, title, on: played !== key, busy, playNow };
}

const LazySpeedSettings = lazyPart(async () => (await import('~/speech/sheet/SpeedSettings')).SpeedSettings);

function useSpeedOffer() {
  const [on, setOn] = useState(false);
  useEffect(() => {
    const offer = () => isSpeechBarShown() && setOn(true);
    // Once the bar is hidden the offer stays closed, even if the bar returns, until the speed
    // changes again.
    const stopWatchingBar = speechBarShown.subscribe(() => isSpeechBarShown() || setOn(false));
    addEventListener(speedChangedEvent, offer);
    return () => {
      stopWatchingBar();
      removeEventListener(speedChangedEvent, offer);
    };
  }, []);
  return { on, close: () => setOn(false) };
}

/** After a change of speed, asks what the new speed applies to. */
function SpeedOffer() {
  const { on, close } = useSpeedOffer();
  const slot = use(ReplayBelowContext);
  const swipe = useSwipeAway(close);
  if (!on) return null;
  const row = (
    <div {...swipe} className="speed-offer" data-testid="speed-offer">
      <LazySpeedSettings compact onShown={(shown) => shown || close()} />
      <CloseKey testId="speed-offer-close" onClick={close} />
    </div>
  );
  // Without a slot from the context, the row is drawn where the component stands.
  return slot ? createPortal(row, slot) : row;
}

/** The speech controls of a thread's page. */
export function ThreadPlayer() {
  const { session, showNote } = useThreadPage();
  const upNext = useUpNext(session, (text) => showNote({ text, failed: true }));
  return (
    <>
      <SpeechControls here={session} keep={useKeepControl()} upNext={upNext} />
      <SpeedOffer />
    </>
  );
}
