import { use, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { lazyPart } from '~/lib/async/lazyPart';
import { useSwipeAway } from '~/shell/gestures/useSwipeAway';
import { CloseKey } from '~/speech/player/kit/PlayerTip';
import { ReplayBelowContext } from '~/speech/player/playerSlots';
import { SpeechControls } from '~/speech/player/SpeechControls';
import { isSpeechBarShown, speechBarShown, speedChangedEvent } from '~/speech/store/speech';
import { useKeepControl } from './useKeepReading';
import { useUpNext } from './useUpNext';
import './reading.css';

const LazySpeedSettings = lazyPart(async () => (await import('~/speech/sheet/SpeedSettings')).SpeedSettings);

function useSpeedOffer() {
  const [on, setOn] = useState(false);
  useEffect(() => {
    const offer = () => isSpeechBarShown() && setOn(true);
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
  return slot ? createPortal(row, slot) : row;
}

/** The speech controls of a thread's page. */
export function ThreadPlayer() {
  const { session, keepReading, showNote } = useThreadPage();
  const upNext = useUpNext(session, (text) => showNote({ text, failed: true }));
  return (
    <>
      <SpeechControls here={session} keep={useKeepControl(session, keepReading)} upNext={upNext} />
      <SpeedOffer />
    </>
  );
}
