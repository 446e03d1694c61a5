import { micFailure, micFailureTexts } from '~/core/native/speech/listen';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { Toast } from '~/shell/ui/feedback/Toast';

const shownMs = 9_000;

/** Tells the user when the microphone can't be used, or when their words could not be written down. */
export function useMicRefusal() {
  const t = useTranslate();
  const [shown, show] = useTimedState<keyof typeof micFailureTexts>(shownMs);
  return {
    /** Takes the error with which a listen ended, if any. */
    noteError: (error?: string) => show(micFailure(error)),
    /** The line to render while it is due. */
    line: shown && (
      <Toast floating failed testId="mic-refused" onDismiss={() => show()}>
        {t(micFailureTexts[shown])}
      </Toast>
    ),
  };
}
