/** What the server wants of this phone's sound. */
export interface ScreenState {
  /** Something may need the phone soon, so it asks often. */
  on: boolean;
  /** Other apps on the phone fall silent. */
  pause: boolean;
}

interface Asker {
  canAsk(): boolean;
  ask(signal: AbortSignal): Promise<ScreenState>;
  /** Takes the phone's audio focus, or gives it back. */
  hold(on: boolean): Promise<unknown>;
}

const slowMs = 60_000;
const fastMs = 500;
const retryMs = 5_000;
const answerWithinMs = 4_000;

/** Asks again and again whether other sound on the phone has to pause, and sees to it. */
export function createScreenStatePoller({ canAsk, ask, hold }: Asker) {
  let running = false;
  /** The request whose answer counts. */
  let generation = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let holding = false;
  let on = false;

  function holdFocus(held: boolean): void {
    // Taken anew each time: the phone may have given the focus to another app meanwhile.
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
    on: () => on,
  };
}
