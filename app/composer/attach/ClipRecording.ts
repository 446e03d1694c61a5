import type { claimMic } from '~/core/device/oneMic';
import { keepClip, takeCutOffClips } from '~/core/files/begunClips';
import { isAccessRefused, stopTracks } from '~/core/native/speech/audioDevices';
import { errorText } from '~/core/net/apiError';
import { isDemoMode } from '~/core/pairing/serverBase';
import { translate } from '~/i18n/runtime';
import { createStore, storeHolds } from '~/lib/store';
import type { Clock } from '~/lib/time';
import { type AttachStatus, type AttachTarget, addIncoming, noteUpload, storeFile } from './incoming';
import { offerUndo } from './thrownAway';

const preferredTypes = ['audio/ogg;codecs=opus', 'audio/webm;codecs=opus', 'audio/webm', 'audio/mp4'];

/** Whether this browser records, and the server would take the clip. */
export const canRecordClips = (): boolean =>
  typeof MediaRecorder !== 'undefined' && navigator.mediaDevices?.getUserMedia !== undefined && !isDemoMode();

/** The best format that this browser records; empty leaves the choice to the recorder. */
export const clipMimeType = (): string => preferredTypes.find((type) => MediaRecorder.isTypeSupported(type)) ?? '';

function clipExtension(type: string): string {
  if (type.includes('ogg')) return 'ogg';
  return type.includes('mp4') ? 'm4a' : 'webm';
}

const digits = (...parts: number[]) => parts.map((part) => String(part).padStart(2, '0')).join('');

/** Local time as "20260105-090307". */
const clipStamp = (at: Date) =>
  `${digits(at.getFullYear(), at.getMonth() + 1, at.getDate())}-${digits(at.getHours(), at.getMinutes(), at.getSeconds())}`;

/** The recorded chunks as a file that is named after the time. */
const clipFile = (chunks: Blob[], type: string, at: Date): File =>
  new File(chunks, `voice-clip-${clipStamp(at)}.${clipExtension(type)}`, { type: type.split(';')[0] });

const clipMaxSeconds = 300;
const tickMs = 250;
const chunkMs = 1_000;

/** In "failed" the clip is recorded but could not be stored, and waits for another try. */
type ClipPhase = 'idle' | 'starting' | 'recording' | 'saving' | 'failed';

export interface ClipDeps {
  clock: Clock;
  claimMic: typeof claimMic;
  openMicrophone(): Promise<MediaStream>;
  createRecorder(stream: MediaStream): MediaRecorder;
  /** Tells the server that the microphone is open, until the returned function is called. */
  holdMic(): () => void;
  vibrate(): void;
}

/** Takes a recording that has ended. `forget` deletes what the device keeps of it until it is stored. */
type TakeClip = (file: File, forget: () => void) => void;

interface RunningRecording {
  recorder: MediaRecorder;
  /** What becomes of it when the recorder stops. */
  take: TakeClip;
  /** Stops the clock and the microphone. */
  release(): void;
}

interface SaveOptions {
  why?: string;
  forget?: () => void;
  /** From an earlier try. */
  settle?: () => void;
}

interface UnsavedClip {
  file: File;
  /** Ends the note that it is missing in the box. */
  settle(): void;
}

/** Clips that could not be stored, by the owner's key. They outlive the composer, so that the user can return to them. */
const unsavedClips = createStore<Readonly<Record<string, UnsavedClip | undefined>>>({});

/** Records one voice clip at a time and stores it as an attachment. */
export class ClipRecording {
  readonly phase = createStore<ClipPhase>('idle');
  readonly seconds = createStore(0);
  private running?: RunningRecording;
  private incoming?: ReturnType<typeof addIncoming>;
  /** Changes with every discard, so that a microphone granted after it is closed again. */
  private attempt = 0;

  constructor(
    private readonly deps: ClipDeps,
    private readonly target: () => AttachTarget,
  ) {
    this.phase.subscribe(() => {
      if (this.phase.get() !== 'idle') this.incoming ??= addIncoming(target().draftKey, () => this.finish());
      else {
        this.incoming?.done();
        this.incoming = undefined;
      }
    });
  }

  /** Offers a clip that could not be stored once more. Returns a function to call when the user leaves. */
  open(): () => void {
    const offerUnsaved = () => {
      if (this.unsaved && this.phase.get() === 'idle') this.phase.set('failed');
    };
    offerUnsaved();
    takeCutOffClips(this.target().draftKey, (parts, { type, at, ended }, forget) => {
      const clip = new ClipRecording(this.deps, this.target);
      const why = ended ? undefined : translate('composer.clip.left');
      void clip.save(clipFile(parts, type, new Date(at)), { why, forget });
    });
    // One that fails while the next is recorded waits for the end of that.
    const unsubscribe = [unsavedClips.subscribe(offerUnsaved), this.phase.subscribe(offerUnsaved)];
    return () => {
      for (const stop of unsubscribe) stop();
      this.breakOff('composer.clip.left');
      if (this.phase.get() === 'failed') this.phase.set('idle');
    };
  }

  /** Closes the microphone, and keeps what was recorded until then. */
  private breakOff(why: 'composer.clip.left' | 'composer.clip.micGone'): void {
    this.attempt += 1;
    if (this.running) this.end((file, forget) => this.save(file, { why: translate(why), forget }));
    else if (this.phase.get() === 'starting') this.phase.set('idle');
  }

  /** Whose clip it is: the box's or, once that has been sent, the message's. No other message offers it. */
  private get owner(): string {
    return this.incoming?.sentIn() || this.target().draftKey;
  }

  private get unsaved(): UnsavedClip | undefined {
    return unsavedClips.get()[this.owner];
  }

  private keepUnsaved(clip?: UnsavedClip): void {
    const { owner } = this;
    unsavedClips.set((all) => ({ ...all, [owner]: clip }));
  }

  private tell(status: AttachStatus | null): void {
    const { onStatus } = this.target();
    if (this.incoming) this.incoming.tell(status, onStatus);
    else onStatus(status);
  }

  async start(): Promise<void> {
    if (this.phase.get() !== 'idle') return;
    this.deps.claimMic(() => this.breakOff('composer.clip.micGone'));
    const { attempt } = this;
    this.phase.set('starting');
    this.target().onStatus(null);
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
      this.target().onStatus({ text, failed: true });
    }
  }

  /** Ends the recording and stores the clip, or tries again to store one that failed. */
  keep(): void {
    const { unsaved } = this;
    if (this.running) this.end((file, forget) => this.save(file, { forget }));
    else if (unsaved) void this.save(unsaved.file, { settle: unsaved.settle });
  }

  /** Stops the recorder, which then still has its last chunk to deliver. */
  private end(take: TakeClip): void {
    const { running } = this;
    if (!running || running.recorder.state === 'inactive') return;
    running.take = take;
    this.phase.set('saving');
    try {
      running.recorder.stop();
    } catch {
      running.release();
      this.running = undefined;
      this.phase.set('idle');
    }
  }

  /** Keeps the clip because its message is being sent. Resolves to false if it could not be stored. */
  private async finish(): Promise<boolean> {
    const { owner } = this;
    this.keep();
    await storeHolds(this.phase, (phase) => phase === 'idle' || phase === 'failed');
    return !unsavedClips.get()[owner];
  }

  /** Throws the clip away. For a while, the user can bring it back. */
  discard(): void {
    const { unsaved } = this;
    const { draftKey } = this.target();
    const offer = (file: File) => {
      // By then, this may record the next one.
      const undo = () => void new ClipRecording(this.deps, this.target).save(file);
      offerUndo({ draftKey, name: translate('thread.media.voice'), undo });
    };
    this.attempt += 1;
    if (this.phase.get() === 'saving') return;
    if (this.running) {
      this.end((file, forget) => {
        forget();
        offer(file);
      });
      this.running = undefined;
    } else if (unsaved) {
      unsaved.settle();
      this.tell(null);
      this.keepUnsaved();
      offer(unsaved.file);
    }
    this.phase.set('idle');
  }

  private record(stream: MediaStream): void {
    const { clock, createRecorder, holdMic, vibrate } = this.deps;
    const recorder = createRecorder(stream);
    const chunks: Blob[] = [];
    const kept = keepClip(this.target().draftKey, recorder.mimeType);
    recorder.ondataavailable = ({ data }) => {
      if (!data.size) return;
      chunks.push(data);
      kept.add(data);
    };
    recorder.onstop = () => {
      const type = recorder.mimeType || chunks[0]?.type || 'audio/webm';
      running.release();
      kept.end();
      const isCurrent = this.running === running;
      if (isCurrent) this.running = undefined;
      if (chunks.length) return running.take(clipFile(chunks, type, new Date(clock.now())), kept.forget);
      kept.forget();
      if (isCurrent) this.phase.set('idle');
    };
    recorder.start(chunkMs);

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
    const take: TakeClip = (file, forget) => this.save(file, { why: translate('composer.clip.micGone'), forget });
    const running: RunningRecording = { recorder, take, release };
    this.running = running;
    this.seconds.set(0);
    this.phase.set('recording');
    vibrate();
  }

  /** Stores a clip. `why` says what has ended it, if the user didn't. */
  private async save(file: File, { why, forget, settle }: SaveOptions = {}): Promise<void> {
    const target = this.target();
    const endUpload = settle ?? noteUpload(target.draftKey, file.name, this.incoming?.sentIn(), forget !== undefined);
    const stored = () => {
      endUpload();
      forget?.();
    };
    this.phase.set('saving');
    if (this.unsaved?.file === file) this.keepUnsaved();
    this.tell({ text: translate('composer.clip.saving') });
    try {
      const path = await storeFile(file, target);
      stored();
      this.tell(why ? { text: why } : null);
      this.incoming?.deliver([path], target.onFiles);
      this.phase.set('idle');
    } catch (error) {
      this.tell({ text: errorText(error), failed: true });
      // The composer that is open now offers it once more. A message does so itself.
      if (!this.incoming?.sentIn()) this.phase.set('idle');
      this.keepUnsaved({ file, settle: stored });
      if (this.incoming) this.phase.set('failed');
    }
  }
}
