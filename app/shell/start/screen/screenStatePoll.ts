import { fetchScreenState } from '~/core/api/devices/devices';
import { isNative } from '~/core/native/bridge';
import { holdAudioFocus } from '~/core/native/speech/audioRoute';
import { readCurrentPairing } from '~/core/pairing/pairings';
import { createScreenStatePoller } from './screenStatePoller';

let started = false;

/** Silences the phone's other apps while the server wants it, for the life of the page. */
export function startScreenStatePoll(): void {
  if (started || !isNative()) return;
  started = true;
  const poller = createScreenStatePoller({
    canAsk: () => readCurrentPairing() !== null,
    ask: fetchScreenState,
    hold: holdAudioFocus,
  });
  poller.start();
  window.addEventListener('pagehide', poller.stop);
  window.addEventListener('pageshow', poller.start);
}
