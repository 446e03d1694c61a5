import { Eraser, Sparkles } from 'lucide-react';
import { type ComposerText, useHasText } from '~/composer/composerText';
import { rememberCleared, shownIn } from '~/composer/draft/clearedBox';
import type { Composer } from '~/composer/useComposer';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { keepFocus, preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Key } from '~/shell/ui/Key';

/** Empties the text box. Shows only while there is something in it. */
export function ClearTextKey({ composer: { draftKey, text } }: { composer: Composer }) {
  const t = useTranslate();
  const isEmpty = useStore(text, (value) => value === '');
  if (isEmpty) return null;
  const label = t('composer.clear');
  const clear = () => {
    // The files stay.
    if (text.get().trim()) rememberCleared(draftKey, { ...shownIn(draftKey), text: text.get() });
    text.set('');
  };
  return (
    <Key
      look="icon"
      className="clear-text"
      aria-label={label}
      title={label}
      onPointerDownCapture={keepFocus}
      onClick={clear}
    >
      {/* The × above it gives up the quoted message. */}
      <Eraser size="1.1em" aria-hidden />
    </Key>
  );
}

interface TidyKeyProps {
  text: ComposerText;
  busy: boolean;
  onTidy: () => void;
}

/** Asks for a tidied version of what is typed. Shows only while there is text. */
export function TidyKey({ text, busy, onTidy }: TidyKeyProps) {
  const t = useTranslate();
  if (!useHasText(text)) return null;
  const label = t('composer.tidy.button');
  return (
    <Key
      look="icon"
      className="tidy-key"
      data-testid="tidy-key"
      aria-label={label}
      title={label}
      waits={busy}
      onPointerDownCapture={preventWhileKeyboardUp}
      onClick={() => onTidy()}
    >
      <Sparkles size="1.1em" fill="currentColor" strokeWidth={1.5} aria-hidden />
    </Key>
  );
}
