import { useTranslate } from '~/i18n/runtime';
import { useTapGuard } from '~/shell/ui/useTapGuard';
import { EndKey } from '~/speech/player/kit/EndKey';
import { FastForwardIcon, LastSentenceIcon, RewindIcon, StartIcon } from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { useStepAfter, useStepBack, useStepNext } from '~/speech/player/steps/playerSteps';
import type { ShownReply } from '~/speech/player/useShownReply';
import { useSpeechActions } from '~/speech/store/useSpeech';
import { backASentence, replayLastSentence } from './finishedReply';
import { MainKey } from './MainKey';

interface BarKeysProps {
  reply: ShownReply;
  replayOf: string | undefined;
  inThread: boolean;
  inFirstSentence: boolean;
}

/** The bar's transport. In a thread the keys keep their places when the reply ends, and then replay it. */
export function BarKeys({ reply, replayOf, inThread, inFirstSentence }: BarKeysProps) {
  const t = useTranslate();
  const { live } = reply;
  const { ctl, toggle, gotoSentence } = useSpeechActions();
  const { guarded } = useTapGuard(live, true);
  const stepBack = useStepBack();
  const stepAfter = useStepAfter();
  const stepNext = useStepNext();
  const earlier = live && inFirstSentence ? stepBack : undefined;
  const onward = live ? undefined : (stepAfter ?? stepNext);

  const play = () => toggle(replayOf);
  const toStart = earlier?.run ?? (() => gotoSentence(reply.session, 0));
  const main = <MainKey key="main" reply={reply} onTap={() => (inThread ? guarded(play) : play())} />;
  if (!live && !inThread) return main;

  return (
    <>
      <PlayerKey
        label={earlier?.label ?? t('speech.startOfReply')}
        data-testid="start-key"
        data-reply={earlier?.reply}
        onClick={() => (live ? toStart() : guarded(play))}
      >
        <StartIcon />
      </PlayerKey>
      <PlayerKey
        label={t(live ? 'speech.backSentence' : 'speech.replayLast')}
        data-testid={live ? undefined : 'replay-last'}
        onClick={() => (live ? backASentence() : guarded(() => replayLastSentence(reply.finished, replayOf)))}
      >
        {live ? <RewindIcon /> : <LastSentenceIcon />}
      </PlayerKey>
      {main}
      <PlayerKey label={t('speech.nextSentence')} disabled={!live} onClick={() => ctl('skip+')}>
        <FastForwardIcon />
      </PlayerKey>
      <EndKey
        label={onward?.label ?? t('speech.endOfReply')}
        resting={!live && !onward}
        onTap={() => (onward ? guarded(onward.run) : ctl('jump-end'))}
      />
    </>
  );
}
