import { useState } from 'react';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import { useDeviceRule } from '~/core/native/rules';
import { canBorrowMic } from '~/core/native/speech/canListen';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { classNames } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { MicIcon } from '~/shell/controls/mic/MicIcon';
import { keepFocus, preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Button } from '~/shell/ui/Button';
import { Key } from '~/shell/ui/Key';
import { useCanDictate } from '~/speech/dictation/dictationMode';
import type { PhoneMicState } from '~/speech/dictation/mic/phoneMic';
import { PauseIcon, PlayIcon } from '~/speech/player/kit/playIcons';
import { speech } from '~/speech/store/speech';
import './voiceKeys.css';

/** How the mic key looks and what it is called. */
export interface MicKeyFace {
  label: TextKey;
  title: TextKey;
  description?: TextKey;
  listening: boolean;
  handsFree?: boolean;
  pressed: boolean;
  waits?: boolean;
  /** The microphone was asked for and doesn't hear yet. */
  opening?: boolean;
}

export const dictationFace = ({ listening = false, opening = false } = {}): MicKeyFace => ({
  label: 'composer.dictate',
  title: 'composer.dictateHold',
  description: opening ? 'composer.handsFree.opening' : undefined,
  listening: listening && !opening,
  opening,
  pressed: listening || opening,
});

export const phoneMicFace = ({ open, asking }: Pick<PhoneMicState, 'open' | 'asking'>): MicKeyFace => ({
  label: 'composer.phoneMic.key',
  title: 'composer.phoneMic.key',
  listening: open,
  pressed: open,
  waits: asking,
});

/** A tap dictates, or asks the phone to listen in `borrow` mode. A hold turns hands-free on or off. */
export function ThreadMicKey({ borrow }: { borrow: boolean }) {
  const t = useTranslate();
  const { voice } = useThreadRuntime();
  const isWaiting = useStore(voice.earlyPress) !== null;
  const face =
    useStore(voice.controls, (controls) => controls?.face) ??
    (borrow ? phoneMicFace({ open: false, asking: isWaiting }) : dictationFace());
  const [holding, setHolding] = useState(false);
  const toggle = () => voice.press('toggleHandsFree');
  const hold = useLongPress(borrow ? undefined : toggle, { vibrationMs: 20, onHolding: setHolding });
  if (useDeviceRule('mic') === 'off') return null;
  return (
    <Button
      {...hold}
      className={classNames(
        'mic thread-mic',
        face.listening && 'listening',
        face.handsFree && 'hands-free',
        holding && 'holding',
      )}
      data-testid="mic"
      data-sure
      data-listening={face.handsFree ? face.listening : undefined}
      aria-label={t(face.label)}
      aria-description={face.description && t(face.description)}
      aria-pressed={face.pressed}
      aria-busy={isWaiting || face.opening || undefined}
      title={t(face.title)}
      waits={face.waits}
      // The text box keeps the focus, so that the words land at its caret.
      onMouseDownCapture={keepFocus}
      onClick={() => voice.press('tap')}
    >
      <MicIcon />
    </Button>
  );
}

/** The mic key in the composer's row, on a device that can dictate, unless it floats over the page. */
export function ComposerMicKey() {
  const floating = useStore(useThreadRuntime().voice.controls, (controls) => controls?.floating);
  const can = useCanDictate();
  const borrow = useLoad('borrowMic', canBorrowMic).data ?? false;
  return (can || borrow) && !floating && <ThreadMicKey borrow={borrow} />;
}

/** Pauses the reading while the open text box has pushed the player out of view. */
export function SpeechPauseKey() {
  const t = useTranslate();
  const paused = useStore(speech.state, ({ now }) => (now?.live && (now.session || now.title) ? now.paused : null));
  if (paused === null) return null;
  const label = t(paused ? 'speech.resume' : 'speech.pause');
  return (
    <Key
      look="icon"
      className="box-pause"
      data-testid="box-pause"
      aria-label={label}
      aria-pressed={!paused}
      title={label}
      onPointerDownCapture={preventWhileKeyboardUp}
      onClick={() => speech.toggle()}
    >
      {paused ? <PlayIcon /> : <PauseIcon />}
    </Key>
  );
}
