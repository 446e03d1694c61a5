import { useEffect } from 'react';
import { isNative } from '~/core/native/bridge';
import { useCurrentPairingKey } from '~/core/pairing/pairingHooks';
import { startWebSpeakHere } from './webSpeakHere';

/** Lets a paired browser be the speech output, and starts afresh when the pairing changes. Draws nothing. */
export function WebSpeechOutput(): null {
  const pairing = useCurrentPairingKey();
  useEffect(() => (pairing && !isNative() ? startWebSpeakHere() : undefined), [pairing]);
  return null;
}
