/*
 * Renders the decision a user has to make about dictated words before they are sent. The phase of
 * `dictation.check` selects between an editable-style choice of tidied text and a plain question,
 * and also which send keys appear. Each key calls the dictation controller; the card keeps no
 * state itself.
 */
import { focusComposer } from '~/composer/composerBox';
import { TidyRegisterChips } from '~/composer/tools/TidyRegisterChips';
import { TidyCardText } from '~/conversation/tidy/TidyCardText';
import type { Register } from '~/core/api/speech/voiceInput';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import type { Dictation } from '~/speech/dictation/useDictation';

/**
 * Keyed by phase. `tidy` is missing because it shows the tidied text with its register chips
 * instead of a question, and `checking` because the card returns null for it.
 */
const questions = {
  shown: 'composer.check.didYouMean',
  asking: 'composer.handsFree.didYouMean',
  tidyAsking: 'composer.tidy.sendThis',
} as const;

/** Asks whether dictated words were heard right, or offers their tidied version, before they are sent. */
export function VoiceCheckCard({ dictation, registers }: { dictation: Dictation; registers: Register[] }) {
  const t = useTranslate();
  const { check, controller } = dictation;
  // From here on the phase is `shown`, `asking`, `tidyAsking` or `tidy`. The last two offer both
  // the tidied and the user's own words for sending, the others have one send key.
  if (!check || check.phase === 'checking') return null;
  const { phase, gist, tidy } = check;
  const edit = () => {
    controller.checkEdit();
    focusComposer();
  };
  return (
    <div className="tidy-card" role="status" data-testid="voice-check-card">
      {phase === 'tidy' ? (
        <>
          <TidyCardText text={tidy} />
          <TidyRegisterChips registers={registers} active={check.intent} busy={check.busy} onPick={controller.retidy} />
        </>
      ) : (
        <p>{t(questions[phase], { gist, tidy })}</p>
      )}
      <div className="tidy-card-keys">
        {phase === 'tidy' || phase === 'tidyAsking' ? (
          <>
            <Key look="primary" data-testid="tidy-send" onClick={controller.checkSendTidy}>
              {t('composer.tidy.send')}
            </Key>
            <Key data-testid="tidy-send-mine" onClick={controller.checkSend}>
              {t('composer.tidy.sendMine')}
            </Key>
          </>
        ) : (
          <Key look="primary" data-testid="voice-check-send" onClick={controller.checkSend}>
            {t('composer.check.send')}
          </Key>
        )}
        <Key look="quiet" data-testid="voice-check-edit" onClick={edit}>
          {t('composer.check.edit')}
        </Key>
      </div>
    </div>
  );
}
