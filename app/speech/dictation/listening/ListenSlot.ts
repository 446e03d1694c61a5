import type { Listener } from '~/speech/dictation/controller/deps';
import type { RecorderHandle } from '~/speech/dictation/recording/recordStretches';

/** One period of listening. What its listener still reports once it is closed is ignored. */
export interface Listen {
  /** It goes on after a pause, until it is stopped or the message is sent. */
  readonly continuous: boolean;
  closed: boolean;
  stopAsked: boolean;
  /** The user has stepped in, so nothing it hears may start a countdown any more. */
  held: boolean;
  recorder?: RecorderHandle;
}

/** Holds the one listen that can be open at a time. */
export class ListenSlot {
  current?: Listen;

  constructor(
    private readonly listener: Listener,
    private readonly onChange: (listening: boolean) => void,
  ) {}

  open(continuous: boolean): Listen {
    if (this.current) this.current.closed = true;
    this.current = { continuous, closed: false, stopAsked: false, held: false };
    this.onChange(true);
    return this.current;
  }

  /** Asks the listener to finish, keeping what it has heard. The listen stays open until it has answered. */
  stop(): void {
    if (!this.current) return;
    this.current.stopAsked = true;
    this.listener.stop();
    this.current?.recorder?.stop();
  }

  /** Frees the slot after the listener has answered. */
  release(): void {
    if (!this.current) return;
    this.current.closed = true;
    this.current = undefined;
    this.onChange(false);
  }

  /** The same, with the sound that tells the user. */
  close(): void {
    if (!this.current) return;
    this.release();
    this.listener.cue('end');
  }

  /** Closes the listen while its listener still runs, and drops what that has heard. */
  cancel(): void {
    if (!this.current) return;
    const { recorder } = this.current;
    this.release();
    this.listener.cancel();
    recorder?.cancel();
    this.listener.cue('end');
  }
}
