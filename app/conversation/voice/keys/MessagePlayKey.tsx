/*
 * Chooses the play control for the conversation row it is rendered in. A row with a live clock
 * gets a single key that pauses or continues the running speech, while a row with only a spoken id
 * gets keys that ask the thread's server to replay it. Both variants read their row through
 * `useRowItem`, so the caller passes no message.
 */
import { Pause, Play, RotateCcw } from 'lucide-react';
import { MessageKey } from '~/conversation/rows/keys/MessageKey';
import { useRowItem } from '~/conversation/timeline/useRowItem';
import { useMarkHeardIdsEnabled, useMarkUnheardIdsEnabled } from '~/core/net/features/featureHooks';
import { threadServer } from '~/core/net/routing/threadServers';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { markHeard, markUnheard } from '~/speech/store/heard/heardMarks';
import { replayOnServer, speech } from '~/speech/store/speech';
import './messagePlayKey.css';

function LiveKey({ clock }: { clock: SentenceTimeline }) {
  const t = useTranslate();
  const { session } = useRowItem();
  // Not `toggle`, which replays a reply while the player does not know yet that one is being read.
  const toggle = () => speech.setPaused(!clock.paused, { server: threadServer(session) });
  if (!clock.paused) {
    return (
      <MessageKey testId="msg-key" className="msg-key on" label={t('thread.pause')} icon={<Pause />} onClick={toggle} />
    );
  }
  const time = formatClock(clock.elapsed);
  const label = t('thread.resumeAt', { time });
  return (
    <MessageKey testId="msg-key-paused" className="msg-key on resume" label={label} icon={<Play />} onClick={toggle}>
      {t('thread.resume')} <span className="msg-key-time">{time}</span>
    </MessageKey>
  );
}

function ReplayKeys({ id }: { id: number }) {
  const t = useTranslate();
  const { session, message } = useRowItem();
  // Without a message or spoken data both values are undefined, and the reply counts as heard.
  const { unheard, resume } = message?.spoken ?? {};
  // A stored resume point makes a reply count as not heard, even when `unheard` is unset. Holding
  // the key of a half-played reply therefore marks it heard.
  const isHeard = !unheard && !resume;
  const canMarkHeard = useMarkHeardIdsEnabled();
  const canMarkUnheard = useMarkUnheardIdsEnabled();
  // Each direction has its own feature switch. If only marking as heard is enabled, a heard reply
  // gets neither the long press nor the title that explains it.
  const canMark = isHeard ? canMarkUnheard : canMarkHeard;
  const mark = () => (isHeard ? markUnheard : markHeard)([id], undefined, threadServer(session));
  const key = {
    ...useLongPress(canMark ? mark : undefined),
    ...(canMark && { title: t(isHeard ? 'thread.holdToMarkUnheard' : 'thread.holdToMarkHeard') }),
    testId: 'msg-key',
    icon: <Play />,
  };
  const replayFrom = (sentence?: number) => replayOnServer(threadServer(session), id, sentence);
  // Wrapped so that the click event does not arrive as `sentence`.
  const replay = () => replayFrom();
  if (!resume) {
    const label = t(unheard ? 'thread.playUnheard' : 'thread.play');
    return <MessageKey {...key} className={unheard ? 'msg-key unheard' : 'msg-key'} label={label} onClick={replay} />;
  }
  const time = formatClock(resume.at_s);
  return (
    <>
      <MessageKey
        {...key}
        className="msg-key resume"
        label={t('thread.resumeAt', { time })}
        onClick={() => replayFrom(resume.sentence)}
      >
        <span className="msg-key-word">{t('thread.resume')} </span>
        <span className="msg-key-time">{`${time} / ${formatClock(resume.dur_s)}`}</span>
      </MessageKey>
      <MessageKey testId="msg-key-start" label={t('thread.playFromStart')} icon={<RotateCcw />} onClick={replay} />
    </>
  );
}

/** Plays, pauses or resumes the current reply. Holding it marks the reply heard or unheard. */
export function MessagePlayKey() {
  const { message, live } = useRowItem();
  const id = message?.spoken?.id;
  // The live clock is tested first, so a reply that also has an id shows pause rather than replay
  // while it is live.
  if (live) return <LiveKey clock={live} />;
  return id !== undefined && <ReplayKeys id={id} />;
}
