import type { SpeechRecord, SpeechState } from '~/core/speech/speechState';
import type { ReadableStore } from '~/lib/store';
import type { Clock } from '~/lib/time';
import { msLeft, speechMoment } from '~/speech/player/stepTargets';
import { momentOf } from './noteReply';

/** The server needs a moment before its record shows what a command did. */
export const speechSettleMs = 300;

interface LeaveDeps {
  state: ReadableStore<SpeechState>;
  clock: Clock;
  /** Reads the server's record, and resolves to whether there is one. */
  look(): Promise<boolean>;
  fail(error: unknown): void;
  /** Whether the reply that is read had been heard for a moment at a time of this device, in ms. */
  wasHeard(at: number): boolean;
}

/** Runs the commands that leave a reply. By the time that one goes out, the server may have gone on by itself. */
export class LeaveCommands {
  private last: Promise<unknown> = Promise.resolve();
  /** The reply that the user has ended last, and when. */
  private ended = { moment: '', at: 0 };
  /** When the press began whose action runs. */
  private pressAt?: number;

  constructor(private readonly deps: LeaveDeps) {}

  /** Runs what a press does that began at a time of this device, in ms. */
  runPress(at: number, action: () => unknown): void {
    this.pressAt = at;
    try {
      action();
    } finally {
      this.pressAt = undefined;
    }
  }

  /** Ends the reply that is heard, which the server may have begun without the page's knowledge. */
  endReply<T>(run: () => Promise<T>): Promise<T | null> {
    const end = async () => {
      const moment = speechMoment(this.deps.state.get());
      const answer = await run();
      if (answer !== null) this.ended = { moment, at: this.deps.clock.now() };
      return answer;
    };
    return this.ifStillShown(end, true);
  }

  /**
   * Runs what leaves the reply that is shown, one after the other. The server may have gone on by itself, so it is asked
   * first; if it has, nothing happens, and this resolves to null. With `ends`, it may end whatever is heard.
   */
  ifStillShown<T>(run: () => Promise<T>, ends = false): Promise<T | null> {
    const { clock, state, look, fail, wasHeard } = this.deps;
    const pressedAt = this.pressAt ?? clock.now();
    const shown = state.get();
    const isMeant = async () => {
      const askedAt = clock.now();
      if (!(await look().catch(fail))) return false;
      const { now } = state.get();
      if (ends && now && this.isEnding(now, askedAt)) return false;
      if (speechMoment({ ...shown, now }) === speechMoment(shown)) return true;
      return ends && shown.now?.live === true && wasHeard(pressedAt);
    };
    const moved = this.last.then(isMeant).then((meant) => (meant ? run() : null));
    this.last = moved.catch(() => {});
    return moved;
  }

  /** Whether a command to end the reply on record, which was asked for at a time in ms, would end the next one instead. */
  private isEnding(record: SpeechRecord, askedAt: number): boolean {
    const { moment, at } = this.ended;
    // The server goes on naming it for a moment.
    const wasEnded = momentOf(record) === moment && askedAt < at + speechSettleMs;
    // A command takes about as long as the record did.
    return wasEnded || msLeft(record) < 2 * (this.deps.clock.now() - askedAt);
  }
}
