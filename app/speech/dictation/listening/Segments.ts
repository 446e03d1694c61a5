import type { QuietListenResult } from '~/core/native/speech/listen';
import type { DictationParts } from '~/speech/dictation/controller/DictationController';
import { recordingStats } from '~/speech/dictation/recording/recordStretches';
import { applyHeardWords, dictationSilenceMs, hasFailed, lostWords, reportHearing } from './heardWords';
import type { Listen } from './ListenSlot';

/** Takes the words of one dictation as they arrive: the partial ones, and the final ones of each stretch of speech. */
export class Segments {
  /** The listener has answered in stretches, not with one result. */
  came = false;
  endedByVoice = false;
  lastPartial = '';
  private handled = 0;
  private counting = false;

  constructor(
    private readonly parts: DictationParts,
    private readonly listen: Listen,
  ) {}

  partial(words: string): void {
    if (this.listen.closed) return;
    if (words) {
      this.lastPartial = words;
      this.giveUpCountdown();
    }
    this.parts.text.preview(words);
  }

  /** `more`: the user has gone on speaking since, so these words are not the whole message. */
  segment(heard: string, more = false): void {
    const { parts, listen } = this;
    const { deps, text } = parts;
    if (listen.closed) return;
    this.came = true;
    this.lastPartial = '';
    text.preview('');
    const words = heard.trim();
    if (!words) return;
    deps.log({ at: 'dictation', outcome: 'taken', text: words, session: parts.options().session });
    this.giveUpCountdown();

    const opensMessage = this.handled++ === 0 && text.isBlank;
    const answer = applyHeardWords(parts, words);
    if (answer === 'end') {
      this.endedByVoice = true;
      parts.slot.cancel();
    }
    if (answer !== 'ok' || !opensMessage || text.isBlank || more || listen.held) return;
    this.counting = true;
    parts.countdown.start();
    if (parts.check.isWantedFor(text.value)) void parts.check.inBackground(text.value);
  }

  /** Records the user and has the server write it down. Null when that failed before any words came. */
  async record(): Promise<QuietListenResult | null> {
    const { parts, listen } = this;
    const { clock, listener, log } = parts.deps;
    const startedAt = clock.now();
    let waiting = 0;
    const showWaiting = () => !listen.closed && parts.text.preview(waiting ? '…' : '');

    listen.recorder = listener.record({
      quietMs: dictationSilenceMs,
      onReady: () => listener.cue('listen'),
      onSpeech: () => this.giveUpCountdown(),
      onClosing: (seconds) => !listen.closed && parts.showClosing(seconds ?? 0),
      onCut: (count) => {
        waiting = count;
        showWaiting();
      },
      onSegment: (words, more) => {
        this.segment(words, more);
        showWaiting();
      },
    });
    const recorded = await listen.recorder.done;
    listen.recorder = undefined;

    const result = { text: '', error: recorded.error, stats: recordingStats(recorded, clock.now() - startedAt, true) };
    if (!hasFailed(result) || recorded.words || listen.closed || listen.stopAsked) return result;
    log({ at: 'dictation', outcome: 'error', error: `record_${recorded.error}`, session: parts.options().session });
    if (lostWords(result)) parts.deps.noteHearing('notWritten');
    parts.text.preview('');
    return null;
  }

  /** Takes what the listener still had when it ended, and closes the listen. */
  finish(result: QuietListenResult): void {
    const rest = result.text.trim() || (hasFailed(result) ? this.lastPartial : '');
    if (rest) this.segment(rest);
    reportHearing(this.parts, result, { hadWords: this.handled > 0 });
    if (!this.listen.closed) this.parts.slot.close();
  }

  /** Once the user goes on speaking, this dictation never sends by itself. */
  private giveUpCountdown(): void {
    if (!this.counting || this.listen.closed) return;
    this.counting = false;
    this.parts.giveUpSending();
  }
}
