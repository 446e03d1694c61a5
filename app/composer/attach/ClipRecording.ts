import { isAccessRefused } from '~/core/native/speech/audioDevices';
import { errorText } from '~/core/net/apiError';
import { isDemoMode } from '~/core/pairing/serverBase';
import { translate } from '~/i18n/runtime';
import { createStore, storeHolds } from '~/lib/store';
import type { Clock } from '~/lib/time';
import { type AttachStatus, type AttachTarget, addIncoming, noteUpload, storeFile } from './incoming';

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
  openMicrophone(): Promise<MediaStream>;
  createRecorder(stream: MediaStream): MediaRecorder;
  /** Tells the server that the microphone is open, until the returned function is called. */
  holdMic(): () => void;
  vibrate(): void;
}

interface RunningRecording {
  recorder: MediaRecorder;
  chunks: Blob[];
  /** Stops the clock and the microphone. */
  release(): void;
}

function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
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
    const unsubscribe = unsavedClips.subscribe(offerUnsaved);
    return () => {
      unsubscribe();
      this.close();
    };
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
    const { attempt } = this;
    this.phase.set('starting');
    this.target().onStatus(null);
    let stream: MediaStream | undefined;
    try {
      stream = await this.deps.openMicrophone();
      if (attempt === this.attempt) this.record(stream);
      else stopTracks(stream);
    } catch (error) {
      if (stream) stopTracks(stream);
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
    const { running, unsaved } = this;
    if (unsaved) return void this.save(unsaved.file, unsaved.settle);
    if (!running || running.recorder.state === 'inactive') return;
    // The last chunk arrives after `stop`, just before this event.
    running.recorder.onstop = () => {
      this.release();
      const type = running.recorder.mimeType || running.chunks[0]?.type || 'audio/webm';
      if (running.chunks.length) void this.save(clipFile(running.chunks, type, new Date(this.deps.clock.now())));
      else this.phase.set('idle');
    };
    this.phase.set('saving');
    try {
      running.recorder.stop();
    } catch {
      this.release();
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

  /** Throws the clip away. */
  discard(): void {
    this.unsaved?.settle();
    if (this.unsaved) this.tell(null);
    this.keepUnsaved();
    this.close();
  }

  private close(): void {
    this.attempt += 1;
    if (this.phase.get() === 'saving') return;
    this.release();
    this.phase.set('idle');
  }

  private record(stream: MediaStream): void {
    const { clock, createRecorder, holdMic, vibrate } = this.deps;
    const recorder = createRecorder(stream);
    const chunks: Blob[] = [];
    recorder.ondataavailable = ({ data }) => data.size > 0 && chunks.push(data);
    recorder.onstop = () => this.discard();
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
      recorder.onstop = null;
      // The recorder stops by itself when its tracks end.
      stopTracks(stream);
      releaseHold();
    };
    this.running = { recorder, chunks, release };
    this.seconds.set(0);
    this.phase.set('recording');
    vibrate();
  }

  private release(): void {
    this.running?.release();
    this.running = undefined;
  }

  private async save(
    file: File,
    settle = noteUpload(this.target().draftKey, file.name, this.incoming?.sentIn()),
  ): Promise<void> {
    const target = this.target();
    this.phase.set('saving');
    if (this.unsaved) this.keepUnsaved();
    this.tell({ text: translate('composer.clip.saving') });
    try {
      const path = await storeFile(file, target);
      settle();
      this.tell(null);
      this.incoming?.deliver([path], target.onFiles);
      this.phase.set('idle');
    } catch (error) {
      this.tell({ text: errorText(error), failed: true });
      // The composer that is open now offers it once more. A message does so itself.
      if (!this.incoming?.sentIn()) this.phase.set('idle');
      this.keepUnsaved({ file, settle });
      if (this.incoming) this.phase.set('failed');
    }
  }
}
