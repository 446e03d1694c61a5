/*
 * Offers a key that sets the composer's text to an empty string, and renders nothing when there is
 * none.
 */
import { X } from 'lucide-react';
import type { ComposerText } from '~/composer/composerText';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { keepFocus } from '~/shell/gestures/keyboard';
import { Key } from '~/shell/ui/Key';

/** Empties the text box. Shows only while there is something in it. */
export function ClearTextKey({ text }: { text: ComposerText }) {
  const t = useTranslate();
  // Only the empty string counts as empty, so the key also shows for a text of mere spaces or line
  // breaks.
  const isEmpty = useStore(text, (value) => value === '');
  if (isEmpty) return null;
  const label = t('composer.clear');
  return (
    <Key
      look="icon"
      className="clear-text"
      aria-label={label}
      title={label}
      onPointerDownCapture={keepFocus}
      onClick={() => text.set('')}
    >
      <X size="1.1rem" aria-hidden />
    </Key>
  );
}
