import { Suspense, use, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { lazyCode } from '~/lib/async/lazyModule';
import { useSwipeAway } from '~/shell/gestures/useSwipeAway';
import { CloseKey } from '~/speech/player/kit/PlayerTip';
import { ReplayBelowContext } from '~/speech/player/ReplayBelowContext';
import { SpeechControls } from '~/speech/player/SpeechControls';
import { isSpeechBarShown, speechBarShown, speedChangedEvent } from '~/speech/store/speechEvents';
import { useKeepControl } from './useKeepReading';
import { useUpNext } from './useUpNext';
import './reading.css';

const loadSpeedSettings = async () => ({ default: (await import('~/speech/sheet/speed/SpeedSettings')).SpeedSettings });
const SpeedSettings = lazyCode(loadSpeedSettings);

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
    <Suspense>
      <div {...swipe} className="speed-offer" data-testid="speed-offer">
        <SpeedSettings compact onShown={(shown) => shown || close()} />
        <CloseKey testId="speed-offer-close" onClick={close} />
      </div>
    </Suspense>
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
