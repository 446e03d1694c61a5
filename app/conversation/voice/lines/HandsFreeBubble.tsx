/*
 * Shows one line of text about the mic key, chosen by priority from the hands-free state, a note,
 * microphone trouble and a tip. Only the tip comes with keys to close it or to turn it off for
 * good. With no text the bubble is not rendered.
 */
import { X } from 'lucide-react';
import type { HandsFreeTip } from '~/conversation/voice/input/useHandsFreeTip';
import { type TextKey, type Translate, useTranslate } from '~/i18n/runtime';
import { TipNeverButton } from '~/shell/tips/TipNeverButton';
import { Key } from '~/shell/ui/Key';
import { useMicTroubleHint } from '~/speech/dictation/mic/hearingResults';
import type { HandsFreeState } from '~/speech/handsFree/state';
import { handsFreeText } from '~/speech/handsFree/useHandsFree';
import './voiceLines.css';

interface HandsFreeBubbleProps {
  state: HandsFreeState;
  /** The reply to a tap on the mic key that could not start dictation. */
  note?: TextKey;
  tip: HandsFreeTip;
}

function bubbleText({ state, note, tip }: HandsFreeBubbleProps, micTrouble: TextKey | null, t: Translate): string {
  const own = handsFreeText(state, t);
  // While hands-free is on, `note` and `micTrouble` are ignored, and the tip fills in only when
  // the state has no text of its own.
  if (state.on) return own || (tip.shown ? t('composer.handsFreeTip') : '');
  // While it is off, the note outranks the state's text, and microphone trouble comes last.
  if (note) return t(note);
  return own || (micTrouble ? t(micTrouble) : '');
}

/** What the mic key has to tell the user. */
export function HandsFreeBubble(props: HandsFreeBubbleProps) {
  const t = useTranslate();
  const { tip } = props;
  const text = bubbleText(props, useMicTroubleHint(), t);
  if (!text) return null;
  // `tip.shown` would not do here, since it can be true while the state's own text is displayed
  // instead.
  const isTip = text === t('composer.handsFreeTip');
  return (
    <div
      className="hold-tip hands-free-tip"
      role="status"
      data-testid="hands-free"
      onPointerDown={(event) => event.stopPropagation()}
    >
      <p>{text}</p>
      {isTip && (
        <>
          <Key look="icon" aria-label={t('composer.holdTipClose')} onClick={tip.hide}>
            <X size="0.9em" aria-hidden />
          </Key>
          <TipNeverButton onClick={tip.never} />
        </>
      )}
    </div>
  );
}
