/*
 * Draws a finished reply as a row of keys that step back or on, replay it, replay its last
 * sentence, open the sheet or dismiss it. The sheet's state belongs to the speech bar and is only
 * steered from here, by the chevron key or an upward swipe. A timer set from the reply's end time
 * adds the class for fading, but does not remove the strip.
 */
import { useEffect, useState } from 'react';
import { type FinishedReply, finishedReplyMs } from '~/core/speech/speechState';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { swipeDistance, swipeSpeed } from '~/shell/gestures/press';
import { useSwipeAway } from '~/shell/gestures/useSwipeAway';
import { useTapGuard } from '~/shell/ui/useTapGuard';
import { ChevronIcon, LastSentenceIcon, ReplayIcon } from '~/speech/player/kit/icons';
import { CloseKey, PlayerKey } from '~/speech/player/kit/PlayerKey';
import { useStepNext, useThreadBack } from '~/speech/player/playerSteps';
import { StepKey, StepTip } from '~/speech/player/StepKey';
import { useSpeechActions } from '~/speech/store/useSpeech';
import { replayLastSentence } from './finishedReply';
import type { BarSheet } from './SpeechBar';
import '~/speech/player/kit/miniPlayer.css';
import './ReplayStrip.css';

/** The strip fades this long before it goes. */
const leavingMs = 10_000;

/**
 * The state holds the time that has passed and not a plain flag, so a new `time` counts as not
 * passed in the very same render, with no reset.
 */
function useHasPassed(time: number): boolean {
  const [passed, setPassed] = useState<number>();
  useEffect(() => {
    // A time already gone by gives a negative delay, which a timer treats as zero, so the answer
    // turns true just after the first render.
    const timer = setTimeout(() => setPassed(time), time - Date.now());
    return () => clearTimeout(timer);
  }, [time]);
  return passed === time;
}

interface ReplayStripProps {
  reply: FinishedReply;
  title: string;
  replayOf: string | undefined;
  sheet: BarSheet;
}

/** One slim line that offers the reply that has just ended, outside a conversation. */
export function ReplayStrip({ reply, title, replayOf, sheet }: ReplayStripProps) {
  const t = useTranslate();
  const { toggle, dismissFinished } = useSpeechActions();
  const back = useThreadBack();
  const next = useStepNext();
  const { guarded } = useTapGuard();
  // For example, with `endedAt` at 100,000 and if `finishedReplyMs` were 60,000, fading would
  // begin at 150,000.
  const leaving = useHasPassed(reply.endedAt + finishedReplyMs - leavingMs);
  // An upward drag has a negative `dy`. It opens the sheet only on release, and then a slow one
  // must cover `swipeDistance`, while a quick flick need not.
  const swipe = useSwipeAway(dismissFinished, (dy, ended, speed = 0) => {
    if (ended && dy < 0 && (-dy >= swipeDistance || speed >= swipeSpeed)) sheet.open();
  });

  return (
    <>
      <StepTip back={back} next={next} />
      <section
        {...swipe}
        className={classNames('speech-bar slim', leaving && 'leaving')}
        aria-label={t('speech.region')}
        data-testid="replay-strip"
      >
        <StepKey dir="back" step={back} />
        <button
          type="button"
          className="slim-replay"
          aria-label={t('speech.replay')}
          title={t('speech.replayTitle', { title })}
          onClick={() => guarded(() => toggle(replayOf))}
        >
          <ReplayIcon />
          <span className="slim-title">{title}</span>
        </button>
        <StepKey dir="next" step={next} />
        <PlayerKey
          className="slim-key muted"
          label={t('speech.replayLast')}
          data-testid="replay-last"
          onClick={() => replayLastSentence(reply, replayOf)}
        >
          <LastSentenceIcon />
        </PlayerKey>
        <PlayerKey
          className="slim-more muted"
          label={t('speech.allControls')}
          aria-expanded={sheet.isOpen}
          onClick={sheet.toggle}
        >
          <ChevronIcon down={sheet.isOpen} />
        </PlayerKey>
        <CloseKey className="slim-key slim-close" testId="replay-close" onClick={dismissFinished} />
      </section>
    </>
  );
}
