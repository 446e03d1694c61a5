/*
 * Draws the lines and the card that tell how spoken input stands: a check before sending, a
 * countdown, and the request for the phone's microphone. Each component holds no state of its own:
 * it picks its words from the props, hands presses to the callbacks that come with them, and
 * renders nothing when there is nothing to tell.
 */
import { focusComposer } from '~/composer/composerBox';
import { TidyCardText, TidyRegisterChips } from '~/conversation/tidy/TidyCard';
import type { Register } from '~/core/api/speech/voiceInput';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { Key } from '~/shell/ui/Key';
import type { PhoneMicBorrow } from '~/speech/dictation/mic/phoneMic';
import type { Dictation } from '~/speech/dictation/useDictation';
import './voiceLines.css';

/**
 * Keyed by the phase of the check. 'tidy' has no entry because the card shows the tidied text
 * itself then, and 'checking' never gets as far as the lookup.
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
  // While the check still runs there is no gist or tidied text to ask about, so the card waits for
  // its outcome.
  if (!check || check.phase === 'checking') return null;
  const { phase, gist, tidy } = check;
  // Tells the controller first, then moves the focus to the text box so that typing can go on
  // there.
  const edit = () => {
    controller.checkEdit();
    focusComposer();
  };
  // In both tidy phases the primary key sends the tidied text and a second key sends the user's
  // own words. In the other phases the primary key itself sends the own words, through the same
  // `checkSend`.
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

interface CountdownLineProps {
  /**
   * Zero when nothing is about to be sent.
   */
  sendIn: number;
  /** The suggested reply that will be sent in place of the words. */
  chip: string | null;
  /**
   * Shown only while no sending counts down.
   */
  closingIn: number;
}

/** Counts down to the sending of spoken words, or to the closing of the microphone. */
export function CountdownLine({ sendIn, chip, closingIn }: CountdownLineProps) {
  const t = useTranslate();
  // Sending wins over closing: with `sendIn` 3, `closingIn` 10 and a chip 'Yes', the line counts 3
  // for the chip and doesn't mention the microphone.
  if (sendIn > 0) {
    return (
      <p className="voice-line sending-in" role="status" data-testid="sending-in" data-chip={chip ?? undefined}>
        {t(chip === null ? 'composer.sendingIn' : 'composer.sendingChipIn', { count: sendIn, chip })}
      </p>
    );
  }
  // Zero or less means that no closing is due, so the line goes away.
  if (closingIn <= 0) return null;
  return (
    <p className="voice-line closing-in" role="status" data-testid="closing-in">
      {t('composer.closingIn', { count: closingIn })}
    </p>
  );
}

/** Shows how the request for the phone's microphone is going. */
export function PhoneMicBar({ phoneMic }: { phoneMic: PhoneMicBorrow }) {
  const t = useTranslate();
  const { borrow, open, taken, error, cancel, dismiss } = phoneMic;
  // A failure keeps the bar up even when the microphone isn't open, until the error is gone.
  // Without `borrow` neither matters.
  if (!borrow || !(open || error)) return null;
  // Used only without an error, which takes over the words, the class and the key: the same key
  // then dismisses the message instead of cancelling the request.
  const progress = taken ? 'composer.phoneMic.taken' : 'composer.phoneMic.asked';
  return (
    <div
      className={classNames('voice-line mic-ask', error ? 'failed' : 'listening')}
      role="status"
      data-testid="mic-ask"
    >
      <span className="mic-ask-dot" aria-hidden="true" />
      <p>{t(error ? 'composer.phoneMic.failed' : progress, { error })}</p>
      <Key look="quiet" data-testid="mic-ask-cancel" onClick={error ? dismiss : cancel}>
        {t(error ? 'composer.phoneMic.dismiss' : 'composer.phoneMic.cancel')}
      </Key>
    </div>
  );
}
