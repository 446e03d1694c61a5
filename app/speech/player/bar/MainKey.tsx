/*
 * Draws the main key and turns presses on it into speech commands. A tap goes to the caller's
 * `onTap`, while drags and holds go through `usePlayerKeyGestures`, which takes one handler per
 * gesture and returns the key's props and the gesture to draw in place of the icon. The handlers
 * work on the shared `speech` store, whose `now` also decides between the pause and play icons.
 */
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { gestureBadge, type ShownGesture } from '~/speech/player/gestures/keyGesture';
import { usePlayerKeyGestures } from '~/speech/player/gestures/usePlayerKeyGestures';
import { EndIcon, PauseIcon, PlayIcon, ReplayIcon, StartIcon } from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { useStepNext, useThreadBack } from '~/speech/player/steps/playerSteps';
import type { ShownReply } from '~/speech/player/useShownReply';
import { useTalkTo } from '~/speech/player/useTalkTo';
import { markNowHeard } from '~/speech/store/heard/heardMarks';
import { speech } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { endReplayChain, markTurnUnheard } from './finishedReply';

async function skipSentences(n: number): Promise<void> {
  // A remembered replay step would otherwise make the next quick back press count from that old
  // sentence, and not from where these skips lead.
  endReplayChain();
  // The sign picks the direction and the size the count: -3 sends `skip-` three times, each after
  // the last has settled, and 0 sends nothing.
  for (let sent = 0; sent < Math.abs(n); sent++) await speech.ctl(n > 0 ? 'skip+' : 'skip-');
}

async function stopAsUnheard(): Promise<void> {
  // Taken before the stop, since the store can change while that is awaited and the stopped reply
  // must still be known.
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
export function MainKey({ reply, onTap }: { reply: ShownReply; onTap: () => void }) {
  const t = useTranslate();
  const { live, session, title } = reply;
  const paused = useSpeech(({ now }) => now?.paused === true);
  const talkTo = useTalkTo();
  // Without a session there is no thread to talk back to, so `hold` stays undefined.
  const { props, shown, held } = usePlayerKeyGestures(live, {
    steps: skipSentences,
    start: () => void speech.gotoSentence(session, 0),
    end: () => void speech.ctl('jump-end'),
    heard: () => void markNowHeard(speech.refresh),
    unheard: stopAsUnheard,
    prevChat: useThreadBack()?.run,
    nextChat: useStepNext()?.run,
    hold: session ? () => talkTo(session, title, 'dictate') : undefined,
  });

  const liveLabel = t(paused ? 'speech.resume' : 'speech.pause');
  const liveIcon = paused ? <PlayIcon /> : <PauseIcon />;
  const icon = live ? liveIcon : <ReplayIcon />;
  return (
    <PlayerKey
      {...props}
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
