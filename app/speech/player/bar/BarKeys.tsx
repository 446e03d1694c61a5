/*
 * Builds the key row that steers a spoken reply, with a main key that pauses, resumes or replays
 * and also takes drags and a hold. BarKeys picks the layout and gives each side key either a move
 * within the reply or a step beyond it. Taps and gestures both end in speech commands, while
 * sentence skips and the unheard mark go through the async helpers here, which wait for each
 * command before the next.
 */
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { gestureBadge, type ShownGesture, usePlayerKeyGestures } from '~/speech/player/gestures/usePlayerKeyGestures';
import { EndKey } from '~/speech/player/kit/EndKey';
import {
  EndIcon,
  FastForwardIcon,
  LastSentenceIcon,
  PauseIcon,
  PlayIcon,
  ReplayIcon,
  RewindIcon,
  StartIcon,
} from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { usePlayerPress } from '~/speech/player/kit/usePlayerPress';
import { useStepNext, useStepsBeyondReply, useThreadBack } from '~/speech/player/playerSteps';
import type { ShownReply } from '~/speech/player/useShownReply';
import { useTalkTo } from '~/speech/player/useTalkTo';
import { markNowHeard } from '~/speech/store/heardMarks';
import { speech } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { backASentence, endReplayChain, markTurnUnheard, replayLastSentence } from './finishedReply';

/**
 * Takes a signed count: -2 sends 'skip-' twice, 3 sends 'skip+' three times, and 0 sends nothing.
 * Each command is awaited, and the first falsy result ends the run, so the remaining skips are
 * dropped.
 */
async function skipSentences(n: number): Promise<void> {
  endReplayChain();
  for (let sent = 0; sent < Math.abs(n); sent++) {
    if (!(await speech.ctl(n > 0 ? 'skip+' : 'skip-'))) return;
  }
}

async function stopAsUnheard(): Promise<void> {
  // The reply is read before the stop, since the state may have changed once that command returns
  // and the mark needs the reply that was playing.
  const { now } = speech.state.get();
  await speech.ctl('stop');
  if (now) await markTurnUnheard(now, speech.refresh);
}

function GestureMark({ shown }: { shown: ShownGesture }) {
  if (shown.kind === 'start') return <StartIcon />;
  if (shown.kind === 'end') return <EndIcon />;
  return (
    <span className="sentence-drag-n" data-testid="sentence-drag-n">
      {gestureBadge(shown)}
    </span>
  );
}

/** Pause, resume or replay. While a reply is read it also takes drags in eight directions, and a hold to talk back. */
function MainKey({ reply, onTap }: { reply: ShownReply; onTap: () => unknown }) {
  const t = useTranslate();
  const { live, session, title } = reply;
  const paused = useSpeech(({ now }) => now?.paused === true);
  const talkTo = useTalkTo();
  // The capture handler must go on the same key whose gestures use run, as both come from one hook
  // call.
  const { onPointerDownCapture, run } = usePlayerPress();
  // Turns a missing step into a missing handler, so the gesture hook can tell that a direction has
  // nowhere to lead. The step hooks are called inside the object below, and that works because the
  // object is built in every render.
  const ifOffered = (action?: () => unknown) => action && (() => run(action));
  const { props, shown, held } = usePlayerKeyGestures(live, {
    steps: (n) => run(() => skipSentences(n)),
    start: () => run(() => speech.gotoSentence(session, 0)),
    end: () => run(() => speech.ctl('jump-end')),
    heard: () => run(() => markNowHeard(speech.refresh)),
    unheard: () => run(stopAsUnheard),
    prevChat: ifOffered(useThreadBack()?.run),
    nextChat: ifOffered(useStepNext()?.run),
    hold: session ? () => run(() => talkTo(session, title, 'dictate')) : undefined,
  });

  const liveLabel = t(paused ? 'speech.resume' : 'speech.pause');
  const liveIcon = paused ? <PlayIcon /> : <PauseIcon />;
  const icon = live ? liveIcon : <ReplayIcon />;
  return (
    <PlayerKey
      {...props}
      atOnce={live}
      onPointerDownCapture={onPointerDownCapture}
      className={classNames('main', live && 'sentence-drag', held && 'held')}
      data-testid="main-key"
      label={live ? liveLabel : t('speech.replay')}
      title={t(live ? 'speech.sentenceDragTip' : 'speech.replay')}
      aria-pressed={live ? !paused : undefined}
      onClick={onTap}
    >
      {shown ? <GestureMark shown={shown} /> : icon}
    </PlayerKey>
  );
}

interface BarKeysProps {
  reply: ShownReply;
  /**
   * Goes to speech.toggle and replayLastSentence as it is, undefined included.
   */
  replayOf: string | undefined;
  inThread: boolean;
  inFirstSentence: boolean;
}

/** The bar's transport. In a thread the keys keep their places when the reply ends, and then replay it. */
export function BarKeys({ reply, replayOf, inThread, inFirstSentence }: BarKeysProps) {
  const t = useTranslate();
  const { live } = reply;
  // Either step may be absent; the outer keys then fall back to the start or the end of the reply
  // itself.
  const { earlier, onward } = useStepsBeyondReply(inFirstSentence);

  const play = () => speech.toggle(replayOf);
  const toStart = earlier?.run ?? (() => speech.gotoSentence(reply.session, 0));
  // The key lets React match this element whether it stands alone or among the five keys, so it
  // stays mounted when the layout changes.
  const main = <MainKey key="main" reply={reply} onTap={play} />;
  // Outside a thread an ended reply leaves the replay key alone, while in a thread the full row
  // below remains.
  if (!live && !inThread) return main;

  return (
    <>
      <PlayerKey
        label={earlier?.label ?? t('speech.startOfReply')}
        data-testid="start-key"
        data-reply={earlier?.reply}
        onClick={() => (live ? toStart() : play())}
      >
        <StartIcon />
      </PlayerKey>
      <PlayerKey
        atOnce={live}
        label={t(live ? 'speech.backSentence' : 'speech.replayLast')}
        data-testid={live ? undefined : 'replay-last'}
        onClick={() => (live ? backASentence() : replayLastSentence(reply.finished, replayOf))}
      >
        {live ? <RewindIcon /> : <LastSentenceIcon />}
      </PlayerKey>
      {main}
      <PlayerKey label={t('speech.nextSentence')} disabled={!live} onClick={() => speech.ctl('skip+')}>
        <FastForwardIcon />
      </PlayerKey>
      <EndKey
        label={onward?.label ?? t('speech.endOfReply')}
        resting={!live && !onward}
        onTap={() => (onward ? onward.run() : speech.ctl('jump-end'))}
      />
    </>
  );
}
