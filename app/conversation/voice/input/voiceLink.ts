import { createStore } from '~/lib/store';
import type { MicKeyFace } from './micKeyFace';

/** What the running voice input offers the rest of a thread view. */
export interface VoiceControls {
  face: MicKeyFace;
  /** The mic key floats over the page, and is not in the composer. */
  floating: boolean;
  /** Spoken words are being taken or checked. */
  busy: boolean;
  tap(): void;
  toggleHandsFree(): void;
  /** Stops a countdown and keeps its words for editing. */
  holdCountdown(): void;
}

export type MicPress = 'tap' | 'toggleHandsFree';

export type VoiceLink = ReturnType<typeof createVoiceLink>;

/** Connects a thread view with its voice input, whose code loads after the messages show. */
export function createVoiceLink() {
  const controls = createStore<VoiceControls | null>(null);
  const earlyPress = createStore<MicPress | null>(null);
  return {
    /** Null until the voice input runs. */
    controls,
    /** A press that came before that. The voice input acts on it when it starts. */
    earlyPress,
    /** The elements into which the voice input renders. */
    slots: {
      bubble: createStore<HTMLElement | null>(null),
      /** Above the open question, which the bubble must not cover. */
      question: createStore<HTMLElement | null>(null),
      handOff: createStore<HTMLElement | null>(null),
    },
    press(press: MicPress): void {
      const running = controls.get();
      if (running) running[press]();
      else earlyPress.set((waiting) => (waiting === press ? null : press));
    },
  };
}
