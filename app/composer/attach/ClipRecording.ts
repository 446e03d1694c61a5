import type { claimMic } from '~/core/device/oneMic';
import { clipFile, keepClip } from '~/core/files/begunClips';
import { failMessages, offerUpload } from '~/core/files/pendingFiles';
import { errorText } from '~/core/model/apiError';
import { isAccessRefused, stopTracks } from '~/core/native/speech/audioDevices';
import { isDemoMode } from '~/core/servers/serverBase';
import { boxOf } from '~/core/sessions/drafts/box';
import { translate } from '~/i18n/runtime';
import { createStore } from '~/lib/store';
import type { Clock } from '~/lib/time';
import { type AttachTarget, showStatus } from './attachTarget';
import { type Clip, dropClip, saveClip, throwAway } from './clipUploads';

const preferredTypes = ['audio/ogg;codecs=opus', 'audio/webm;codecs=opus', 'audio/webm', 'audio/mp4'];

/** Whether this browser records, and the server would take the clip. */
export const canRecordClips = (): boolean =>
  typeof MediaRecorder !== 'undefined' && navigator.mediaDevices?.getUserMedia !== undefined && !isDemoMode();

/** The best format that this browser records; empty leaves the choice to the recorder. */
export const clipMimeType = (): string => preferredTypes.find((type) => MediaRecorder.isTypeSupported(type)) ?? '';

const clipMaxSeconds = 300;
const tickMs = 250;
const chunkMs = 1_000;

/** In "saving" the recorder still has its last part to deliver. */
type ClipPhase = 'idle' | 'starting' | 'recording' | 'saving';

export interface ClipDeps {
  clock: Clock;
  claimMic: typeof claimMic;
  openMicrophone(): Promise<MediaStream>;
  createRecorder(stream: MediaStream): MediaRecorder;
  /** Tells the server that the microphone is open, until the returned function is called. */
  holdMic(): () => void;
  vibrate(): void;
}

interface RunningRecording {
  /** The path under which the words name it. */
  pending: string;
  recorder: MediaRecorder;
  /** What becomes of the clip when the recorder stops. */
  take: (clip: Clip) => void;
  /** Stops the clock and the microphone. */
  release(): void;
}

/** Records one voice clip at a time. The words in the box name it from its beginning. */
export class ClipRecording {
  readonly phase = createStore<ClipPhase>('idle');
  readonly seconds = createStore(0);
  private running?: RunningRecording;
  /** Changes with every discard, so that a microphone granted after it is closed again. */
  private attempt = 0;

  constructor(
    private readonly deps: ClipDeps,
    private readonly target: () => AttachTarget,
  ) {}

  /** Closes the microphone, and keeps what was recorded until then. */
  breakOff(why: 'composer.clip.left' | 'composer.clip.micGone'): void {
    this.attempt += 1;
    if (this.running) this.end((clip) => void saveClip({ ...clip, why: translate(why) }));
    else if (this.phase.get() === 'starting') this.phase.set('idle');
  }

  async start(): Promise<void> {
    if (this.phase.get() !== 'idle') return;
    this.deps.claimMic(() => this.breakOff('composer.clip.micGone'));
    const { attempt } = this;
    const { draftKey } = this.target();
    this.phase.set('starting');
    showStatus(draftKey, null);
    let stream: MediaStream | undefined;
    try {
      stream = await this.deps.openMicrophone();
      if (attempt === this.attempt) this.record(stream);
      else stopTracks(stream);
    } catch (error) {
      stopTracks(stream);
      if (attempt !== this.attempt) return;
      this.phase.set('idle');
      const why = errorText(error).replace(/\.$/, '');
      const text = isAccessRefused(error)
        ? translate('composer.micRefused')
        : translate('composer.clip.noMic', { why });
      showStatus(draftKey, { text, failed: true });
    }
  }

  /** Ends the recording and stores the clip. */
  keep = (): void => this.end((clip) => void saveClip(clip));

  /** Stops the recorder, which then still has its last part to deliver. */
  private end(take: RunningRecording['take']): void {
    const { running } = this;
    if (!running || running.recorder.state === 'inactive') return;
    running.take = take;
    this.phase.set('saving');
    try {
      running.recorder.stop();
    } catch {
      running.release();
      dropClip(running.pending);
      this.running = undefined;
      this.phase.set('idle');
    }
  }

  /** Throws the recording away. For a while, the user can bring it back. */
  discard(): void {
    this.attempt += 1;
    if (this.phase.get() === 'saving') return;
    this.end(throwAway);
    this.running = undefined;
    this.phase.set('idle');
  }

  private record(stream: MediaStream): void {
    const { clock, createRecorder, holdMic, vibrate } = this.deps;
    const target = this.target();
    const recorder = createRecorder(stream);
    const chunks: Blob[] = [];
    const { pending, ...kept } = keepClip({ ...target, type: recorder.mimeType });
    recorder.ondataavailable = ({ data }) => {
      if (!data.size) return;
      chunks.push(data);
      kept.add(data);
    };
    recorder.onstop = () => {
      const type = recorder.mimeType || chunks[0]?.type || 'audio/webm';
      running.release();
      kept.end();
      if (this.running === running) {
        this.running = undefined;
        this.phase.set('idle');
      }
      const seconds = this.seconds.get();
      if (chunks.length) running.take({ pending, file: clipFile(chunks, type, clock.now()), target, seconds });
      else {
        dropClip(pending);
        failMessages([pending], translate('composer.clip.silent'));
      }
    };
    recorder.start(chunkMs);
    offerUpload(pending, (isAwaited) => isAwaited && this.keep());
    boxOf(target.draftKey).attach([pending]);

    const startedAt = clock.now();
    const tick = () => {
      this.seconds.set(Math.min(clipMaxSeconds, Math.floor((clock.now() - startedAt) / 1_000)));
      if (this.seconds.get() < clipMaxSeconds) cancelTick = clock.after(tickMs, tick);
      else this.keep();
    };
    let cancelTick = clock.after(tickMs, tick);
    const releaseHold = holdMic();
    const release = () => {
      cancelTick();
      stopTracks(stream);
      releaseHold();
    };
    // The recorder stops by itself when its microphone goes, as with a headset that is taken off.
    const take = (clip: Clip) => void saveClip({ ...clip, why: translate('composer.clip.micGone') });
    const running: RunningRecording = { pending, recorder, take, release };
    this.running = running;
    this.seconds.set(0);
    this.phase.set('recording');
    vibrate();
  }
}
