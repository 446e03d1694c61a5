import { type ComponentType, useEffect } from 'react';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { createStore, useStore } from '~/lib/store';
import { useIdlePreload } from '~/shell/start/firstContent';
import type { VoiceInputProps } from './useVoiceMachines';
import type { VoiceLink } from './voiceLink';

const loaded = createStore<{ VoiceInput: ComponentType<VoiceInputProps> } | null>(null);
const load = async () => loaded.set(await import('./VoiceInput'));

/** Loads the voice input once the messages show, or at once when it is asked for. */
export function LazyVoiceInput(props: VoiceInputProps) {
  const { voice, options } = useThreadRuntime();
  const code = useStore(loaded);
  const isPressed = useStore(voice.earlyPress) !== null;
  const isWanted =
    isPressed || Boolean(options.listenNow ?? options.handsFreeNow ?? options.dictateNow ?? options.carry);
  useIdlePreload(load);
  useEffect(() => {
    // Without the code the press is dropped, so that the next one tries again.
    if (isWanted) load().catch(() => voice.earlyPress.set(null));
  }, [voice, isWanted]);
  return code && <code.VoiceInput {...props} />;
}

/** A place in the composer into which the voice input renders. */
export function VoiceSlot({ name }: { name: keyof VoiceLink['slots'] }) {
  const slot = useThreadRuntime().voice.slots[name];
  return <div ref={(element) => slot.set(element)} className="voice-slot" />;
}
