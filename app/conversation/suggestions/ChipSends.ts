import { createStore } from '~/lib/store';

const undoMs = 5_000;

/** A suggestion that was just sent, and can be taken back for a moment. */
interface SentReply {
  text: string;
}

/** What became of the suggestions of one conversation while it is on screen. */
export class ChipSends {
  /** The set that a reply was last sent from: it is not offered again. */
  readonly used = createStore('');
  readonly sent = createStore<SentReply | null>(null);
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** Sends a reply of a set. `post` answers false when it was refused. */
  async send(text: string, set: string, post: () => Promise<boolean>): Promise<void> {
    const chip: SentReply = { text };
    this.used.set(set);
    this.sent.set(chip);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.end(chip), undoMs);
    if (!(await post())) this.end(chip);
  }

  /** It can no longer be taken back. */
  end(chip: SentReply): void {
    this.sent.set((now) => (now === chip ? null : now));
  }
}
