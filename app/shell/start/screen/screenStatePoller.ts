import { fetchScreenState } from '~/core/api/devices/devices';
import { isNative } from '~/core/device/bridge';
import { holdAudioFocus } from '~/core/native/speech/audioRoute';
import { readCurrentPairing } from '~/core/servers/pairingStore';
/** The server's instructions for this phone's audio. */
export interface ScreenState {
  /** Poll fast, because a pause may be needed soon. */
  on: boolean;
  /** Other apps on the phone fall silent. */
  pause: boolean;
}

interface ScreenStateDeps {
  canAsk(): boolean;
  ask(signal: AbortSignal): Promise<ScreenState>;
  /** Takes the phone's audio focus, or gives it back. */
  hold(on: boolean): Promise<unknown>;
}

const slowMs = 60_000;
const fastMs = 500;
const retryMs = 5_000;
const answerWithinMs = 4_000;

/** Polls whether other apps' audio must pause, and holds the audio focus accordingly. */
export function createScreenStatePoller({ canAsk, ask, hold }: ScreenStateDeps) {
  let running = false;
  /** Identifies the latest request; older responses are ignored. */
  let generation = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let holding = false;
  let on = false;

  function holdFocus(held: boolean): void {
    // Requested again each time: the phone may have given the focus to another app meanwhile.
    if (held || holding) hold(held).catch(() => {});
    holding = held;
  }

  function waitFor(ms: number, next: () => void): void {
    clearTimeout(timer);
    timer = setTimeout(next, ms);
  }

  function settle(state: ScreenState, nextInMs: number): void {
    generation += 1;
    on = state.on;
    holdFocus(state.on && state.pause);
    waitFor(nextInMs, poll);
  }

  function poll(): void {
    if (!canAsk()) {
      settle({ on: false, pause: false }, slowMs);
      return;
    }
    generation += 1;
    const own = generation;
    const settleOwn = (state: ScreenState, nextInMs: number) => {
      if (own === generation) settle(state, nextInMs);
    };
    const fail = () => settleOwn({ on, pause: false }, on ? retryMs : slowMs);
    waitFor(answerWithinMs, fail);
    ask(AbortSignal.timeout(answerWithinMs)).then((state) => settleOwn(state, state.on ? fastMs : slowMs), fail);
  }

  return {
    start(): void {
      if (running) return;
      running = true;
      poll();
    },
    stop(): void {
      if (!running) return;
      running = false;
      generation += 1;
      clearTimeout(timer);
      holdFocus(false);
    },
    holding: () => holding,
  };
}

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
