import { sameJson } from '~/lib/data/records';
import { afterVisible, failureMs } from '~/lib/dom/visibility';
import { createStore, type Store } from '~/lib/store';
import { offeredNow } from '~/speech/heard/offered';
import type { HandsFreeDeps, HandsFreeInputs } from './deps';
import { MessageBox } from './MessageBox';
import { SpeechWatch } from './SpeechWatch';
import { type HandsFreeNotice, type HandsFreeState, handsFreeOff } from './state';

const troubleMs = 9_000;

/** How long a notice stays; 0 until the next one. */
function shownMs(notice: string, error: string): number {
  if (error || notice === 'interruptFailed') return troubleMs;
  return ['quiet', 'echo', 'permission', 'notWritten'].includes(notice) || notice.startsWith('ended') ? failureMs : 0;
}

/** What the steps of one hands-free loop share. */
export class LoopContext {
  readonly state = createStore(handsFreeOff);
  readonly speech: SpeechWatch;
  readonly box = new MessageBox(() => this.inputs);
  /** The key of the question that the words being heard answer; empty when they answer none. */
  answering = '';
  /** Someone is speaking into the open microphone. */
  isUserSpeaking = false;
  /** The user wants to edit the words being heard, so they must not be counted down. */
  holdRequested = false;
  private readonly latest: Store<HandsFreeInputs>;
  private cancelNoticeTimer?: () => void;

  constructor(
    readonly deps: HandsFreeDeps,
    inputs: HandsFreeInputs,
  ) {
    this.latest = createStore(inputs);
    this.speech = new SpeechWatch(deps, () => this.inputs.speechBusy);
  }

  get inputs(): HandsFreeInputs {
    return this.latest.get();
  }

  setInputs(inputs: HandsFreeInputs): void {
    this.latest.set(inputs);
    this.show();
  }

  /** Follows the changes of the inputs. Returns an unsubscribe function. */
  onInputs(listener: () => void): () => void {
    return this.latest.subscribe(listener);
  }

  /** The agent's open question. */
  get question() {
    const { asks } = this.inputs;
    return asks?.kind === 'question' ? asks : undefined;
  }

  /** What can be answered now. */
  offered = () => offeredNow(this.inputs.asks, this.chips);

  get chips(): string[] {
    return this.inputs.chips?.offered() ?? [];
  }

  /** Changes what the view shows, and brings the fields that follow from the inputs up to date. */
  show(fields: Partial<HandsFreeState> = {}): void {
    const before = this.state.get();
    const on = fields.on ?? before.on;
    const asking = on && this.question !== undefined;
    const after = { ...before, ...fields, asking, chipsUp: on && !asking && this.chips.length > 0 };
    if (!sameJson(before, after)) this.state.set(after);
  }

  /** Tells the user something, or why the listener has failed. */
  notify(notice: HandsFreeNotice | '', error = ''): void {
    this.cancelNoticeTimer?.();
    this.show({ notice, error });
    const ms = shownMs(notice, error);
    if (ms) this.cancelNoticeTimer = afterVisible(ms, () => this.notify(''));
  }
}
