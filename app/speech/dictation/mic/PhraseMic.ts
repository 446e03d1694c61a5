import type { QuietListenResult } from '~/core/native/speech/listen';
import { isMicMissing } from '~/core/native/speech/listen';
import { joinWords } from '~/lib/text';
import type { Clock } from '~/lib/time';
import { type Recording, type RecordingOptions, recordingStats } from './Recording';

/** The quiet after which a hearing ends without words. */
const quietMs = 6_000;
/** A microphone that nobody hears any more closes by itself. */
const forgottenMs = 30_000;

interface PhraseMicDeps {
  clock: Clock;
  record(options: RecordingOptions): Pick<Recording, 'done' | 'isBusy' | 'figures' | 'stop' | 'cancel'>;
  /** What sounded like speech brought no words. */
  onNothing(): void;
}

/** An open microphone that hears phrase after phrase, so that nothing is lost between them. */
export class PhraseMic {
  isOver = false;
  private words: string[] = [];
  private quietSince: number;
  private readonly recording: ReturnType<PhraseMicDeps['record']>;
  /** Ends the wait for what the microphone hears next. */
  private wake = () => {};

  constructor(
    readonly server: string,
    private readonly deps: PhraseMicDeps,
  ) {
    this.quietSince = deps.clock.now();
    const noteSpeech = () => {
      this.quietSince = this.deps.clock.now();
      this.wake();
    };
    let waiting = 0;
    this.recording = deps.record({
      server,
      quietMs: forgottenMs,
      onReady: noteSpeech,
      onSpeech: noteSpeech,
      onCut: (count) => {
        if (count > waiting) noteSpeech();
        waiting = count;
      },
      onSegment: (text, more) => {
        if (text) this.words.push(text);
        else if (!more && !this.words.length) deps.onNothing();
        this.wake();
      },
    });
    void this.recording.done.then(() => {
      this.isOver = true;
      this.wake();
    });
  }

  /** Somebody speaks, or has spoken words that nobody has taken yet. */
  get isBusy(): boolean {
    return this.words.length > 0 || this.recording.isBusy;
  }

  /** There was none that could be recorded, as opposed to one that was taken away. */
  get isMissing(): boolean {
    const { error, brokeOff, words } = this.recording.figures;
    return isMicMissing(error) && brokeOff === true && !words;
  }

  /** Closes the microphone. What was said up to now is still written down. */
  stop = (): void => this.recording.stop();
  /** Closes the microphone, and drops what was heard. */
  cancel = (): void => this.recording.cancel();

  /**
   * What the user says next, up to where they have paused and said nothing more for `settleMs`; empty after a longer quiet.
   * It goes on from the phrase before. A command comes by itself, after the words before it.
   */
  async next(settleMs = 0, isCommand = (_phrase: string) => false): Promise<QuietListenResult> {
    const { clock } = this.deps;
    const startedAt = clock.now();
    while (!this.isOver) {
      const since = this.words.length ? this.quietSince : Math.max(this.quietSince, startedAt);
      const leftMs = since + (this.words.length ? settleMs : quietMs) - clock.now();
      if (!this.recording.isBusy && leftMs <= 0) break;
      await this.change(this.recording.isBusy ? undefined : leftMs);
    }
    // What a closed microphone has heard comes at once, as nobody asks it again.
    const commandAt = this.isOver ? -1 : this.words.findIndex(isCommand);
    const count = commandAt < 0 ? this.words.length : Math.max(1, commandAt);
    const text = this.words.splice(0, count).reduce(joinWords, '');
    const { figures } = this.recording;
    const { error } = figures;
    const hasFailed = error !== undefined && error !== 'cancelled';
    return {
      text,
      error: hasFailed ? `record_${error}` : error,
      // What was said after these words is missing.
      brokeOff: text !== '' && hasFailed,
      stats: recordingStats(figures, clock.now() - startedAt, false),
    };
  }

  private change(withinMs: number | undefined): Promise<void> {
    return new Promise((resolve) => {
      const cancelTimer = withinMs === undefined ? () => {} : this.deps.clock.after(withinMs, resolve);
      this.wake = () => {
        cancelTimer();
        resolve();
      };
    });
  }
}
