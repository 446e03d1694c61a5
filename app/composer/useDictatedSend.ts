import { useRef } from 'react';
import type { ComposerText } from './composerText';
import { useSendKey } from './useSendKey';

/** `useSendKey` for a box with a `DictateButton`, which gets `onListening`: the key also closes its microphone. */
export function useDictatedSend(text: ComposerText, send: () => void) {
  const { waits, press } = useSendKey(text, send);
  const closeMic = useRef<() => void>(undefined);
  return {
    waits,
    press() {
      closeMic.current?.();
      press();
    },
    onListening(close?: () => void) {
      closeMic.current = close;
      const of = text.get();
      text.live.set(close ? { of, from: of.length, to: of.length, words: '' } : null);
    },
  };
}
