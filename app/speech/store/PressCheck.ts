import { type SpeechAction, speechCommands } from '~/core/speech/speechCommands';
import type { SpeechRecord, SpeechState } from '~/core/speech/speechState';
import type { Store } from '~/lib/store';
import type { Clock } from '~/lib/time';
import { speechMoment } from '~/speech/player/stepTargets';

/** A press this soon after a reply has begun may still be meant for the one before. */
const justBegunMs = 500;
/** Sentence steps that follow one another within this time need no new look at the server. */
const oneLookMs = 1_000;

export const momentOf = (now: SpeechRecord | null) => speechMoment({ now, finished: null });

interface PressCheckDeps {
  state: Store<SpeechState>;
  clock: Clock;
  fetchNow(signal: AbortSignal): Promise<SpeechRecord | null>;
  fail(error: unknown): undefined;
  refresh(): void;
}

/** Tells which reply a press was meant for. The server applies a command to whatever it reads when that arrives. */
export class PressCheck {
  private lastMove: Promise<unknown> = Promise.resolve();
  private lastCheck: Promise<unknown> = Promise.resolve();
  /** What the server read when a press was last checked against it, and how many sentences were skipped since. */
  private checked: { record?: SpeechRecord | null; at: number; steps: number } = { at: 0, steps: 0 };
  /** When the press began whose action runs. */
  private pressAt?: number;

  constructor(private readonly deps: PressCheckDeps) {}

  wasHeard(at: number): boolean {
    const { now, readSince } = this.deps.state.get();
    return now?.live === true && at - readSince >= justBegunMs;
  }

  runPress(at: number, action: () => unknown): void {
    this.pressAt = at;
    try {
      action();
    } finally {
      this.pressAt = undefined;
    }
  }

  /** Runs a command, one after the other, unless the server has gone on since the press. Then it resolves to null. */
  ifMeant<T>(run: () => Promise<T>, shown = this.deps.state.get(), action?: SpeechAction): Promise<T | null> {
    const pressedAt = this.pressAt ?? this.deps.clock.now();
    const answered = this.lastMove;
    const check = this.lastCheck.then(async () => {
      if (!action || !this.isFurtherStep(action, shown, pressedAt)) {
        await answered;
        const askedAt = this.deps.clock.now();
        const record = await this.deps.fetchNow(new AbortController().signal).catch(this.deps.fail);
        this.checked = { record, at: pressedAt, steps: 0 };
        // It would come too late, and end the next reply. This one ends by itself.
        if (action === 'jump-end' && record && this.endsWithin(2 * (this.deps.clock.now() - askedAt), record))
          return false;
      }
      return this.isMeant(shown, pressedAt, action);
    });
    const moved = check.then((isMeant) => {
      if (isMeant) return run();
      this.deps.refresh();
      return null;
    });
    this.lastCheck = check.catch(() => {});
    this.lastMove = Promise.allSettled([answered, moved]);
    return moved;
  }

  /** To be called with every command that is sent: most of them change what the server reads. */
  noteCommand(action: SpeechAction): void {
    if (!speechCommands[action].isStep) this.checked.record = null;
  }

  /** When the server began to read a reply, in ms of this device. */
  beganAt(record: SpeechRecord): number {
    const { now, nowAskedAt, readSince } = this.deps.state.get();
    if (momentOf(record) === momentOf(now)) return readSince;
    const { pos = 0, speed } = record;
    // A reply that is resumed doesn't begin at its start, but after the one that was read before.
    return Math.max(nowAskedAt, this.deps.clock.now() - (pos / speed) * 1_000);
  }

  private endsWithin(ms: number, { paused, pos, dur, speed }: SpeechRecord): boolean {
    return !paused && pos !== undefined && dur !== undefined && ((dur - pos) / speed) * 1_000 < ms;
  }

  /** Whether a step between sentences follows one that was checked just now, and the reply can't have ended since. */
  private isFurtherStep(action: SpeechAction, shown: SpeechState, pressedAt: number): boolean {
    const { record, at, steps } = this.checked;
    if (!record || !speechCommands[action].isStep || pressedAt - at >= oneLookMs) return false;
    const { pos = 0, speed, offsets } = record;
    const left = offsets.filter((offset) => offset > pos + (speed * oneLookMs) / 1_000).length;
    return steps < left && momentOf(record) === momentOf(shown.now);
  }

  /** Whether the server reads what the page showed at a press, or what was heard then. */
  private isMeant(shown: SpeechState, pressedAt: number, action?: SpeechAction): boolean {
    const { record } = this.checked;
    if (action === 'skip+') this.checked.steps++;
    if (!record) return false;
    if (speechMoment({ ...shown, now: record }) === speechMoment(shown)) return true;
    const fits = action && speechCommands[action].fitsAnyReply && shown.now?.live && record.live;
    return Boolean(fits) && pressedAt - this.beganAt(record) >= justBegunMs;
  }
}
