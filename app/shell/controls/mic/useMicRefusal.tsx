import { isRefused } from '~/core/native/speech/listen';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/useTimedState';
import { Toast } from '~/shell/ui/feedback/Toast';

const shownMs = 9_000;

/** Tells the user when the app may not use the microphone. */
export function useMicRefusal() {
  const t = useTranslate();
  const [shown, show] = useTimedState<boolean>(shownMs);
  return {
    /** Takes the error with which a listen ended, if any. */
    noteError: (error?: string) => show(isRefused(error) || undefined),
    /** The line to render while it is due. */
    line: shown && (
      <Toast floating failed testId="mic-refused" onDismiss={show}>
        {t('composer.micRefused')}
      </Toast>
    ),
  };
}
