/*
 * Lays out the playback keys of the speech sheet and, below them, the steps to other threads.
 * While a reply is live, the keys move within it or pause it. When none is, the paragraph and
 * sentence keys are disabled, the start and main keys both replay, and the end key leads on to a
 * later reply if there is one.
 */
import { useTranslate } from '~/i18n/runtime';
import { EndKey } from '~/speech/player/kit/EndKey';
import {
  FastForwardIcon,
  ParagraphBackIcon,
  ParagraphNextIcon,
  PauseIcon,
  PlayIcon,
  RewindIcon,
  StartIcon,
} from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { useStepAfter, useStepBack, useStepNext, useThreadBack } from '~/speech/player/steps/playerSteps';
import { StepKey, StepTip } from '~/speech/player/steps/StepKey';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';

interface SheetTransportProps {
  session: string | null;
  replayOf: string | undefined;
  inFirstSentence: boolean;
}

/** The speech sheet's keys, and under them the chats before and after. */
export function SheetTransport({ session, replayOf, inFirstSentence }: SheetTransportProps) {
  const t = useTranslate();
  const { ctl, toggle, gotoSentence, nextTurn } = useSpeechActions();
  const live = useSpeech(({ now }) => now?.live === true);
  const playing = useSpeech(({ now }) => now?.live === true && !now.paused);
  // Changes only the end key's label during a live reply; the tap runs nextTurn either way.
  const inHistory = useSpeech(({ histIdx }) => histIdx > 1);
  const stepBack = useStepBack();
  const stepAfter = useStepAfter();
  const back = useThreadBack();
  const next = useStepNext();
  // Set only during the first sentence of a live reply. Pressing start there steps to the reply
  // before; later in the reply, or with no reply before, it returns to sentence 0.
  const earlier = live && inFirstSentence ? stepBack : undefined;
  // A live reply leaves this undefined, so the end key falls back to nextTurn. Otherwise the step
  // after the shown reply wins over the next thread, and with neither the key rests.
  const onward = live ? undefined : (stepAfter ?? next);
  const toStart = earlier?.run ?? (() => gotoSentence(session ?? '', 0));
  const liveLabel = t(playing ? 'speech.pause' : 'speech.resume');

  return (
    <>
      <PlayerKey
        label={t('speech.startOfReply')}
        title={earlier?.label ?? t('speech.startOfReply')}
        data-testid="full-start-key"
        data-reply={earlier?.reply}
        onClick={() => (live ? toStart() : toggle(replayOf))}
      >
        <StartIcon />
      </PlayerKey>
      <PlayerKey label={t('speech.backParagraph')} disabled={!live} onClick={() => ctl('para-')}>
        <ParagraphBackIcon />
      </PlayerKey>
      <PlayerKey label={t('speech.backSentence')} disabled={!live} onClick={() => ctl('skip-')}>
        <RewindIcon />
      </PlayerKey>
      <PlayerKey className="main big" label={live ? liveLabel : t('speech.replay')} onClick={() => toggle(replayOf)}>
        {playing ? <PauseIcon /> : <PlayIcon />}
      </PlayerKey>
      <PlayerKey label={t('speech.nextSentence')} disabled={!live} onClick={() => ctl('skip+')}>
        <FastForwardIcon />
      </PlayerKey>
      <PlayerKey label={t('speech.nextParagraph')} disabled={!live} onClick={() => ctl('para+')}>
        <ParagraphNextIcon />
      </PlayerKey>
      <EndKey
        label={onward?.label ?? t(live && inHistory ? 'speech.nextTurn' : 'speech.endOfReply')}
        resting={!live && !onward}
        onTap={onward?.run ?? nextTurn}
      />
      {(back || next) && (
        <div className="sheet-steps">
          <StepKey dir="back" step={back} named />
          <StepKey dir="next" step={next} named />
          <StepTip back={back} next={next} />
        </div>
      )}
    </>
  );
}
