import type { fetchMusicState, MusicState, sendMusicAction } from '~/core/api/media/music';
import { ApiError, errorText } from '~/core/model/apiError';
import {
  applyPlayerMessage,
  newPlayerState,
  playerStates,
  playerTime,
  playingPosition,
  postPlayerCommand,
  trackPlayer,
} from '~/files/video/player';
import { type YoutubeLink, youtubeMusicUri } from '~/files/video/videoLinks';
import { createStore, type Store } from '~/lib/store';

/** One screen-off is reported several times. */
const listenCoolDownMs = 3_000;
/** Opening the video in its own app hides the page too, which must not start the sound. */
const openOutsideHoldMs = 10_000;

interface Deps {
  fetchMusicState: typeof fetchMusicState;
  sendMusicAction: typeof sendMusicAction;
  now: () => number;
}

/** How the last attempt to listen went. */
type ListenNote = { kind: 'audio' | 'held' } | { kind: 'failed'; error: string };

interface PlaybackState {
  viewerOpen: boolean;
  /** Where the embedded player starts, in seconds. */
  startAt: number;
  /** The sound plays in the server's music player. */
  listening: boolean;
  note?: ListenNote;
}

function failureNote(error: unknown): ListenNote {
  const refusal = error instanceof ApiError && error.status === 409 ? error.payload : undefined;
  const held = refusal?.held === true || refusal?.code === 'held';
  return held ? { kind: 'held' } : { kind: 'failed', error: errorText(error) };
}

/** Hands one YouTube video back and forth between the embedded player and the server's music player. */
export class YoutubePlayback {
  readonly state: Store<PlaybackState>;
  private frame?: HTMLIFrameElement;
  /** Outlives its frame, as the last known position. */
  private record = newPlayerState();
  private busy = false;
  private coolDownUntil = 0;
  private holdUntil = 0;

  constructor(
    private readonly link: YoutubeLink,
    private readonly deps: Deps,
  ) {
    this.state = createStore<PlaybackState>({ viewerOpen: false, startAt: link.start, listening: false });
  }

  setViewerOpen(viewerOpen: boolean): void {
    this.update({ viewerOpen });
  }

  /** Opens the viewer. If the server plays the sound, also since an earlier visit, that moves to the picture. */
  async watch(): Promise<void> {
    if (this.state.get().listening) return this.backToVideo();
    this.setViewerOpen(true);
    const start = await this.pauseOnServer();
    if (start !== undefined) this.continueFrom(start, true);
  }

  /** The ref callback of the embedded player's frame. */
  readonly attach = (frame: HTMLIFrameElement) => {
    const record = newPlayerState();
    const stopTracking = trackPlayer(frame, record);
    this.frame = frame;
    this.record = record;
    return () => {
      stopTracking();
      this.frame = undefined;
      applyPlayerMessage(record, { event: 'onStateChange', info: playerStates.PAUSED }, this.deps.now());
    };
  };

  /** Pauses the picture and has the server play the sound from the same point. */
  async listen(from = this.position()): Promise<void> {
    if (this.busy) return;
    this.busy = true;
    const now = this.deps.now();
    const start = Math.max(0, Math.floor(from));
    this.coolDownUntil = now + listenCoolDownMs;
    postPlayerCommand(this.frame, 'pauseVideo');
    Object.assign(this.record, { state: playerStates.PAUSED, time: start, at: now, stoppedAt: 0 });
    try {
      await this.deps.sendMusicAction('play', { uri: youtubeMusicUri(this.link.id), start });
      this.update({ listening: true, note: { kind: 'audio' } });
    } catch (error) {
      this.update({ note: failureNote(error) });
    }
    this.busy = false;
  }

  /** Pauses the server's player and carries on with the picture from where that was. */
  async backToVideo(): Promise<void> {
    if (this.busy) return;
    this.busy = true;
    const { viewerOpen } = this.state.get();
    const start = Math.max(0, (await this.pauseOnServer()) ?? this.position());
    this.busy = false;
    this.coolDownUntil = 0;
    this.update({ listening: false, note: undefined });
    this.continueFrom(start, viewerOpen);
  }

  /** A video that was playing carries on as sound. */
  onScreenOff(): void {
    const now = this.deps.now();
    if (this.state.get().listening || now < this.holdUntil || now < this.coolDownUntil) return;
    const position = playingPosition(this.record, now);
    if (position !== undefined) void this.listen(position);
  }

  beforeOpeningOutside(): void {
    this.holdUntil = this.deps.now() + openOutsideHoldMs;
    postPlayerCommand(this.frame, 'pauseVideo');
  }

  /** A viewer that was open before the server answered may have been closed since, and stays so. */
  private continueFrom(start: number, wasOpen: boolean): void {
    if (wasOpen && !this.state.get().viewerOpen) return;
    if (this.frame) {
      postPlayerCommand(this.frame, 'seekTo', [start, true]);
      postPlayerCommand(this.frame, 'playVideo');
    } else this.update({ startAt: Math.floor(start), viewerOpen: true });
  }

  private position(): number {
    return playerTime(this.record, this.deps.now()) ?? this.state.get().startAt;
  }

  /** Pauses the server's player when it plays this video. Returns its position in seconds, if it tells one. */
  private async pauseOnServer(): Promise<number | undefined> {
    const { id } = this.link;
    const thisVideo = ({ now }: MusicState) => (now?.media_id === id || now?.uri.includes(id) ? now : undefined);
    const unknown = () => undefined;

    const playing = await this.deps.fetchMusicState().then(thisVideo, unknown);
    if (!playing) return undefined;
    const paused = await this.deps.sendMusicAction('pause').then(thisVideo, unknown);
    const ms = paused?.pos_ms ?? playing.pos_ms;
    return ms === undefined ? undefined : ms / 1000;
  }

  private update(change: Partial<PlaybackState>): void {
    this.state.set((state) => ({ ...state, ...change }));
  }
}
