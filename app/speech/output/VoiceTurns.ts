import type { Clock } from '~/lib/time';
import type { WebSpeaker } from './WebSpeaker';

/** A reply's next sentence may come this long after the one before. */
const betweenSentencesMs = 1_500;

interface Voice {
  /** Whether a server may speak before the others. */
  has(server: string): boolean;
  give(server: string): void;
  /** Called once nobody has a turn any more. It has to update the turns. */
  onEnd(): void;
}

/**
 * Lets the speakers of several servers sound one at a time. A reply waits until the one before it is over, unless the
 * user asks for it.
 */
export class VoiceTurns {
  /** The speaker whose turn it is. */
  current?: WebSpeaker;
  private cancelEnd?: () => void;

  constructor(
    private readonly speakers: readonly WebSpeaker[],
    private readonly clock: Clock,
    private readonly voice: Voice,
  ) {}

  /** To be called whenever a speaker has begun or ended, and when the user asks for another server. */
  update(): void {
    const { speakers, voice, current } = this;
    const busy = speakers.filter(({ isBusy }) => isBusy);
    const next = busy.find(({ server }) => voice.has(server)) ?? busy.find((speaker) => speaker === current);
    if (next) this.passTo(next);
    else if (current) this.cancelEnd ??= this.clock.after(betweenSentencesMs, () => this.end());
    else if (busy[0]) this.passTo(busy[0]);
  }

  /** Ends the present turn: nobody has spoken for a moment, or will. */
  end(): void {
    this.cancelEnd?.();
    this.cancelEnd = undefined;
    this.current = undefined;
    this.voice.onEnd();
  }

  private passTo(next: WebSpeaker): void {
    this.cancelEnd?.();
    this.cancelEnd = undefined;
    const isNew = next !== this.current;
    this.current = next;
    if (isNew) this.voice.give(next.server);
    for (const speaker of this.speakers) if (speaker !== next) speaker.hold(true);
    next.hold(false);
  }
}
