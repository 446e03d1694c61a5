import type { Clock } from '~/lib/time';

/** How long the user can stop a spoken message from sending itself. */
export const autoSendSeconds = 3;
/** By then, the press that stopped a countdown has had its click. */
export const tapMs = 600;

/** Counts down the last seconds before a message sends itself. Returns a function that stops it. */
export function startCountdown(clock: Clock, onCount: (seconds: number) => void, onEnd: () => void): () => void {
  let cancelTick = () => {};
  const count = (seconds: number) => {
    onCount(seconds);
    cancelTick = clock.after(1_000, () => (seconds > 1 ? count(seconds - 1) : onEnd()));
  };
  count(autoSendSeconds);
  return () => cancelTick();
}

/**
 * The life of one step. Once it is over, its timers and subscriptions are gone and nothing that it awaits resumes it, so
 * its code needs no check for having been overtaken.
 */
export class Step {
  over = false;
  private readonly cleanUps = new Set<() => void>();

  /** Awaits a promise, unless the step is over first: then it never settles. */
  until<T>(promise: Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => {
      promise.then(
        (value) => this.over || resolve(value),
        (error) => this.over || reject(error),
      );
    });
  }

  /** Runs a clean-up when the step is over. Returns a function that takes it back. */
  onEnd(cleanUp: () => void): () => void {
    if (this.over) cleanUp();
    else this.cleanUps.add(cleanUp);
    return () => this.cleanUps.delete(cleanUp);
  }

  end(): void {
    this.over = true;
    for (const cleanUp of this.cleanUps) cleanUp();
    this.cleanUps.clear();
  }
}

/**
 * Runs one step at a time. Each returns the next one, or nothing when it waits for the user; whatever changes course ends
 * the step under way and starts another.
 */
export class Steps<Next> {
  private current = new Step();

  constructor(
    private readonly run: (next: Next, step: Step) => Promise<Next | undefined>,
    /** Told how a step ended that returned another, or failed. Usually `go`. */
    private readonly then: (next: Next) => void,
    private readonly onError: (error: unknown) => void = () => {},
  ) {}

  go(next: Next): void {
    this.end();
    const step = new Step();
    this.current = step;
    this.run(next, step).then(
      (after) => after && !step.over && this.then(after),
      (error) => !step.over && this.onError(error),
    );
  }

  end(): void {
    this.current.end();
  }
}
