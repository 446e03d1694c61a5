import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { Key } from '~/shell/ui/Key';
import type { PhoneMicBorrow } from '~/speech/dictation/mic/phoneMic';
import './voiceLines.css';

interface CountdownLineProps {
  sendIn: number;
  /** The suggested reply that will be sent in place of the words. */
  chip: string | null;
  closingIn: number;
}

/** Counts down to the sending of spoken words, or to the closing of the microphone. */
export function CountdownLine({ sendIn, chip, closingIn }: CountdownLineProps) {
  const t = useTranslate();
  if (sendIn > 0) {
    return (
      <p className="voice-line sending-in" role="status" data-testid="sending-in" data-chip={chip ?? undefined}>
        {t(chip === null ? 'composer.sendingIn' : 'composer.sendingChipIn', { count: sendIn, chip })}
      </p>
    );
  }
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
  if (!borrow || !(open || error)) return null;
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
