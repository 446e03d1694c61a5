/** The listeners for one kind of event. */
function channel<T = void>() {
  const listeners = new Set<(value: T) => void>();
  return {
    on(listener: (value: T) => void): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    emit(value: T): void {
      for (const listener of [...listeners]) listener(value);
    },
  };
}

const events = { speech: channel(), ready: channel(), cut: channel(), closed: channel() };
const partials = channel<string>();

/**
 * "ready": the microphone is open. "speech": someone begins to speak. "cut": the server begins to write down what was
 * recorded. "closed": the microphone of a recording is closed, and words may still be on their way.
 */
type ListenEvent = keyof typeof events;

/** Emits an event from one of the page's own sources: the browser's recogniser or recorded dictation. */
export const emitListenEvent = (kind: ListenEvent) => events[kind].emit();
export const onListenEvent = (kind: ListenEvent, listener: () => void) => events[kind].on(listener);

/** The words so far, while someone speaks. */
export const emitListenPartial = partials.emit;
export const onListenPartial = partials.on;

/** A dictation that records now. */
export interface RecordingControl {
  /** Ends it and keeps what was heard. */
  stop(): void;
  /** Ends it and forgets what was heard. */
  cancel(): void;
  done: Promise<unknown>;
}

let recording: RecordingControl | null = null;

export const setActiveRecording = (control: RecordingControl | null): void => {
  recording = control;
};

/** Ends the dictation that records now. False when there is none. */
export function takeListenStop(cancel: boolean): boolean {
  if (!recording) return false;
  if (cancel) recording.cancel();
  else recording.stop();
  return true;
}
