import { isNotWritten, isRefused } from '~/core/native/speech/listen';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { Toast } from '~/shell/ui/feedback/Toast';

const shownMs = 9_000;

/** Tells the user when the app may not use the microphone, or when the server could not write their words down. */
export function useMicRefusal() {
  const t = useTranslate();
  const [shown, show] = useTimedState<TextKey>(shownMs);
  return {
    /** Takes the error with which a listen ended, if any. */
    noteError(error = '') {
      if (isRefused(error)) show('composer.micRefused');
      else show(isNotWritten(error) ? 'composer.dictateFailed' : undefined);
    },
    /** The line to render while it is due. */
    line: shown && (
      <Toast floating failed testId="mic-refused" onDismiss={() => show()}>
        {t(shown)}
      </Toast>
    ),
  };
}
