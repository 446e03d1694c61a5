/*
 * Picks the one message to show beside the mic key, and keeps a stored count of how often the
 * hands-free tip has appeared. VoiceInput calls useHandsFreeTip with the hands-free state and
 * passes the result back in as `tip`. The bubble then weighs that tip against the state's own
 * text, a note and microphone trouble, and renders nothing when none applies.
 */
import * as v from 'valibot';
import { type TextKey, type Translate, useTranslate } from '~/i18n/runtime';
import { flag, number } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { Tip } from '~/shell/tips/Tip';
import { useCountedTip } from '~/shell/tips/useTip';
import { useMicTroubleHint } from '~/speech/dictation/mic/hearingResults';
import type { HandsFreeState } from '~/speech/handsFree/state';
import { handsFreeText } from '~/speech/handsFree/useHandsFree';
import './voiceLines.css';

const shownMs = 8_000;
const maxShowings = 3;

/**
 * Kept in storage, so the limit holds across launches. `done` ends the tip for good, whatever
 * `starts` says.
 */
const record = storedStore('mivora.handsFreeTip', v.object({ starts: number, done: flag }), { starts: 0, done: false });

const countStart = () => record.set((now) => ({ ...now, starts: now.starts + 1 }));

type HandsFreeTip = ReturnType<typeof useHandsFreeTip>;

/** The tip that explains the mic key, for the first few times that hands-free is turned on. */
export function useHandsFreeTip(on: boolean) {
  const [shown, hide] = useCountedTip({
    when: on,
    urgent: true,
    shownMs,
    // The count starts at 0, so the tip passes at 0, 1 and 2, and no longer at 3.
    hasShowingsLeft: () => !record.get().done && record.get().starts < maxShowings,
    count: countStart,
  });
  // Saves the refusal before hiding; `hide` alone would leave the remaining showings in place.
  const never = () => {
    record.set((now) => ({ ...now, done: true }));
    hide();
  };
  return { shown, hide, never };
}

interface HandsFreeBubbleProps {
  state: HandsFreeState;
  /** What a tap on the mic key has led to, other than dictation. */
  note?: TextKey;
  tip: HandsFreeTip;
  /** The mic key is beside it, not below. */
  floating: boolean;
}

/**
 * The bubble can be rendered in different places, so the key is looked up from the nearest
 * composer or floating group around it. Outside both, the result is undefined.
 */
const micKey = (bubble: HTMLElement) => bubble.closest('.composer, .floating-mic')?.querySelector('.mic');

/**
 * While hands-free is on, its own text wins and the tip only fills a gap; notes and microphone
 * trouble are left out. While it is off, a note comes first, then the state's text, then the
 * trouble hint.
 */
function bubbleText({ state, note, tip }: HandsFreeBubbleProps, micTrouble: TextKey | null, t: Translate): string {
  const own = handsFreeText(state, t);
  if (state.on) return own || (tip.shown ? t('composer.handsFreeTip') : '');
  if (note) return t(note);
  return own || (micTrouble ? t(micTrouble) : '');
}

/** What the mic key has to tell the user. */
export function HandsFreeBubble(props: HandsFreeBubbleProps) {
  const t = useTranslate();
  const { tip, floating } = props;
  // The trouble hook is called here, ahead of the early return, so that it runs on every render
  // even when its hint goes unused.
  const text = bubbleText(props, useMicTroubleHint(), t);
  if (!text) return null;
  // Recognises the tip by its translated text. Only the tip gets the two closing handlers; other
  // messages go when their cause does.
  const isTip = text === t('composer.handsFreeTip');
  return (
    <Tip
      name="hands-free-tip"
      testId="hands-free"
      role="status"
      closeLabel={t('composer.holdTipClose')}
      aim={micKey}
      axis={floating ? 'y' : 'x'}
      onClose={isTip ? tip.hide : undefined}
      onNever={isTip ? tip.never : undefined}
      onPointerDown={(event) => event.stopPropagation()}
    >
      {text}
    </Tip>
  );
}
