import { useThreadRuntime } from '~/conversation/kit/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { usePartLater } from '~/shell/start/firstContent';
import type { VoiceInputProps } from './useVoiceMachines';
import type { VoiceLink } from './voiceLink';

const Input = lazyPart(async () => (await import('./VoiceInput')).VoiceInput);

/** Loads the voice input once the messages show, or at once when it is asked for. */
export function LazyVoiceInput(props: VoiceInputProps) {
  const { voice, options } = useThreadRuntime();
  const isPressed = useStore(voice.earlyPress) !== null;
  const isWanted = isPressed || Boolean(options.start ?? options.carry);
  // Without the code the press is dropped, so that the next one tries again.
  return usePartLater(Input, isWanted, () => voice.earlyPress.set(null)) && <Input {...props} />;
}

/** A place in the composer into which the voice input renders. */
export function VoiceSlot({ name }: { name: keyof VoiceLink['slots'] }) {
  const slot = useThreadRuntime().voice.slots[name];
  return <div ref={(element) => slot.set(element)} className="voice-slot" />;
}
