import type { Clock } from '~/lib/time';

export const autoSendSeconds = 3;
/** By then, the press that stopped a countdown has had its click. */
export const tapMs = 600;

/** The seconds that the user has to stop a spoken message from sending itself. */
export class Countdown {
  private cancelTick?: () => void;

  constructor(
    private readonly clock: Clock,
    /** Told the seconds left, and 0 when it runs out or is stopped. */
    private readonly onCount: (seconds: number) => void,
    private readonly onEnd: () => void,
  ) {}

  get running(): boolean {
    return this.cancelTick !== undefined;
  }

  /** Counts from the top, also when it is already running. */
  start(): void {
    this.cancelTick?.();
    this.count(autoSendSeconds);
  }

  stop(): void {
    if (!this.cancelTick) return;
    this.cancelTick();
    this.cancelTick = undefined;
    this.onCount(0);
  }

  private count(seconds: number): void {
    this.cancelTick = this.clock.after(1_000, () => {
      if (seconds > 1) return this.count(seconds - 1);
      this.stop();
      this.onEnd();
    });
    this.onCount(seconds);
  }
}
