import { micFailure } from '~/core/native/speech/listen';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { Toast } from '~/shell/ui/feedback/Toast';

const shownMs = 9_000;

const texts = {
  refused: 'composer.micRefused',
  noMic: 'composer.micFailed',
  notWritten: 'composer.dictateFailed',
} as const;

/** Tells the user when the microphone can't be used, or when their words could not be written down. */
export function useMicRefusal() {
  const t = useTranslate();
  const [shown, show] = useTimedState<keyof typeof texts>(shownMs);
  return {
    /** Takes the error with which a listen ended, if any. */
    noteError: (error?: string) => show(micFailure(error)),
    /** The line to render while it is due. */
    line: shown && (
      <Toast floating failed testId="mic-refused" onDismiss={() => show()}>
        {t(texts[shown])}
      </Toast>
    ),
  };
}
