/*
 * Renders a thread's send button and works out when it can be pressed. The composer's text and
 * file stores drive the disabled state, and a press calls the runtime's `send` without arguments.
 */
import { useHasText } from '~/composer/composerText';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { SendButton } from '~/shell/controls/SendButton';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';

/** Sends the text and the files, or the files alone. It leaves the on-screen keyboard up. */
export function SendOrFilesKey({ title }: { title?: string }) {
  const t = useTranslate();
  const { composer, options, send } = useThreadRuntime();
  const hasText = useHasText(composer.text);
  const hasFiles = useStore(composer.files, (files) => files.length > 0);
  // `options.disabled` wins over everything else; `options.sendEmpty` keeps the key usable with
  // neither text nor files.
  return (
    <SendButton
      label={t('thread.send')}
      title={title ?? t('thread.send')}
      disabled={options.disabled || !(hasText || hasFiles || options.sendEmpty)}
      onPointerDown={preventWhileKeyboardUp}
      onClick={() => send()}
    />
  );
}
