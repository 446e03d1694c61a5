import { useEffect } from 'react';
import { isNative } from '~/core/native/bridge';
import { readStored } from '~/lib/storage';
import './dpad.css';
import { installDpad } from './dpad';

/** Arrow keys move the focus in the phone shell, which also runs on televisions, and wherever the user asked for it. */
export function useDpad(): void {
  useEffect(() => (isNative() || readStored('mivora.dpad') === '1' ? installDpad() : undefined), []);
}
