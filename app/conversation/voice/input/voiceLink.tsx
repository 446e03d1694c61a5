import { useEffect } from 'react';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import { lazyPart } from '~/lib/async/lazyPart';
import { createStore, useStore } from '~/lib/store';
import { usePartLater } from '~/shell/start/firstContent';
import type { VoiceInputProps } from './useVoiceMachines';
import type { MicKeyFace } from './voiceKeys';

/** What the running voice input offers the rest of a thread view. */
interface VoiceControls {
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

type MicPress = 'tap' | 'toggleHandsFree';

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

const Input = lazyPart(async () => (await import('./VoiceInput')).VoiceInput);

/** Loads the voice input once the messages show, or at once when it is asked for. */
export function LazyVoiceInput(props: VoiceInputProps) {
  const { voice, options, composer } = useThreadRuntime();
  const isPressed = useStore(voice.earlyPress) !== null;
  // Whoever types instead no longer expects the microphone to open.
  useEffect(
    () => (isPressed ? composer.text.subscribe(() => voice.earlyPress.set(null)) : undefined),
    [isPressed, composer.text, voice],
  );
  const isWanted = isPressed || Boolean(options.start ?? options.carry);
  // Without the code the press is dropped, so that the next one tries again.
  return usePartLater(Input, isWanted, () => voice.earlyPress.set(null)) && <Input {...props} />;
}

/** A place in the composer into which the voice input renders. */
export function VoiceSlot({ name }: { name: keyof VoiceLink['slots'] }) {
  const slot = useThreadRuntime().voice.slots[name];
  return <div ref={(element) => slot.set(element)} className="voice-slot" />;
}
