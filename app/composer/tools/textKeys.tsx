import { Eraser, Sparkles } from 'lucide-react';
import { type ComposerText, useHasText } from '~/composer/composerText';
import { clearedBox, rememberCleared, shownIn, undoClear } from '~/composer/draft/clearedBox';
import type { Composer } from '~/composer/useComposer';
import { quoteOf } from '~/core/thread/sharedFiles';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { clip, collapseSpaces } from '~/lib/text';
import { keepFocus, preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Toast } from '~/shell/ui/feedback/Toast';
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
      <Eraser size="1.1rem" aria-hidden />
    </Key>
  );
}

const maxQuoteLength = 32;

/** Offers to bring back what was cleared from a box. */
export function ClearedToast({ draftKey }: { draftKey: string }) {
  const cleared = useStore(clearedBox);
  if (cleared?.draftKey !== draftKey) return null;
  return (
    <div onPointerDownCapture={keepFocus}>
      <Toast testId="cleared-toast" onUndo={() => undoClear(cleared)}>
        <q>{clip(collapseSpaces(quoteOf(cleared.text)), maxQuoteLength)}</q>
      </Toast>
    </div>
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
