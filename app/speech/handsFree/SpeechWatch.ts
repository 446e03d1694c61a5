import type { HandsFreeDeps } from './deps';

/** How often the waits look whether speech has begun or ended. */
export const speechPollMs = 250;
/** The longest wait for speech to end. */
export const speechWaitMs = 120_000;

const nativeSettleMs = 1_000;
const speechSettleMs = 2_500;

/** How the reading aloud stands at one moment. */
export interface SpeechLook {
  /** The phone's own engine reads the replies. It knows exactly when it sounds; the server's player is only polled. */
  onPhone: boolean;
  /** The phone's engine sounds, or without it the server's player is busy with this conversation. */
  playing: boolean;
}

/** How long it must stay quiet before speech counts as over. */
export const settleMs = ({ onPhone }: SpeechLook) => (onPhone ? nativeSettleMs : speechSettleMs);

/** Looks whether a reply is being read aloud, and remembers when one last was. */
export class SpeechWatch {
  lastPlayingAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly deps: Pick<HandsFreeDeps, 'clock' | 'speechStatus'>,
    private readonly isPlayerBusy: () => boolean,
  ) {}

  async look(): Promise<SpeechLook> {
    const status = await this.deps.speechStatus();
    const onPhone = Boolean(status?.enabled && status.running);
    const playing = onPhone ? Boolean(status?.playing) : this.isPlayerBusy();
    if (playing) this.notePlaying();
    return { onPhone, playing };
  }

  notePlaying(): void {
    this.lastPlayingAt = this.deps.clock.now();
  }
}
