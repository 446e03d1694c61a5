import { useThreadRuntime } from '~/conversation/kit/runtime';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { SendButton } from '~/shell/controls/SendButton';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';

interface SendOrFilesKeyProps {
  /** There is something to send without words. */
  files: boolean;
  disabled?: boolean;
}

/** The composer's send key. It leaves the focus in the text box while the user types on the screen. */
export function SendOrFilesKey({ files, disabled }: SendOrFilesKeyProps) {
  const t = useTranslate();
  const { composer, send } = useThreadRuntime();
  const isEmpty = useStore(composer.text, (text) => !text.trim()) && !files;
  return (
    <SendButton
      label={t('thread.send')}
      disabled={disabled || isEmpty}
      onPointerDown={preventWhileKeyboardUp}
      onClick={send}
    />
  );
}
