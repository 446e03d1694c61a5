import { sameJson } from '~/lib/data/records';
import { afterVisible, failureMs } from '~/lib/dom/visibility';
import { createStore, type Store } from '~/lib/store';
import type { HandsFreeDeps, HandsFreeInputs } from './deps';
import { SpeechWatch } from './SpeechWatch';
import { type HandsFreeNotice, type HandsFreeState, handsFreeOff } from './state';

const clearsItself = (notice: string) => notice === 'quiet' || notice === 'echo' || notice.startsWith('ended');

/** What the steps of one hands-free loop share. */
export class LoopContext {
  readonly state = createStore(handsFreeOff);
  readonly speech: SpeechWatch;
  /** The key of the question that the words being heard answer; empty when they answer none. */
  answering = '';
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

  get box() {
    return this.inputs.dictation;
  }

  /** The agent's open question. */
  get question() {
    const { question } = this.inputs;
    return question?.kind === 'question' ? question : undefined;
  }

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

  notify(notice: HandsFreeNotice | ''): void {
    this.cancelNoticeTimer?.();
    this.show({ notice });
    if (clearsItself(notice)) this.cancelNoticeTimer = afterVisible(failureMs, () => this.notify(''));
  }
}
