/*
 * Renders a microphone key that calls `onListen` when idle and cancels the quiet listening when
 * pressed during it. It keeps no state: the caller passes `listening`.
 */
import { cancelQuietListen } from '~/core/native/speech/listen';
import { useTranslate } from '~/i18n/runtime';
import { MicIcon } from '~/shell/controls/MicIcon';
import { useCanListen } from '~/shell/controls/useCanListen';
import { Key } from '~/shell/ui/Key';

interface OtherMicKeyProps {
  listening: boolean;
  onListen: () => void;
}

/** Dictates an answer in the user's own words, where the device can listen. */
export function OtherMicKey({ listening, onListen }: OtherMicKeyProps) {
  const t = useTranslate();
  const label = t('composer.dictate');
  // Any further hook has to go above this return, or the hook order would change once the device
  // can listen.
  if (!useCanListen()) return null;
  return (
    <Key
      look="icon"
      className={listening ? 'other-mic listening' : 'other-mic'}
      data-testid="other-mic"
      aria-label={label}
      title={label}
      aria-pressed={listening}
      onClick={listening ? cancelQuietListen : onListen}
    >
      <MicIcon />
    </Key>
  );
}
