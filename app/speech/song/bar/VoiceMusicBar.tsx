/*
 * Shows the server's music as a docked player with seek line, step keys and a main key. The parent
 * owns the player's state: actions go out through `send`, and the answer goes back up by
 * `onAnswer`. Between answers the bar works out the position from the last report and a ticking
 * clock. A running action and a drag on the seek line overrule the reported state for as long as
 * they last.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { type MusicState, sendMusicAction } from '~/core/api/media/music';
import { musicStepKeys, nowPlayingWords } from '~/core/api/media/nowPlaying';
import { createTransport, soon } from '~/core/api/media/transport';
import { errorText } from '~/core/model/apiError';
import { useTranslate } from '~/i18n/runtime';
import { useTicker, useTimedState } from '~/lib/clock';
import { classNames } from '~/lib/dom/classNames';
import { failureMs } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { MiniPlayerBar } from '~/speech/player/kit/MiniPlayerBar';
import { Equaliser, MoreKey } from '~/speech/player/kit/PlayerKey';
import { remainingTime, timeText } from '~/speech/player/kit/playerTexts';
import { MusicMainKey, MusicStepKey } from './musicKeys';

const tickMs = 500;

interface VoiceMusicBarProps {
  /** The player's state, and when it arrived (ms). */
  music: { data: MusicState; at: number };
  /** Takes the state that an action answered with. */
  onAnswer: (state: MusicState) => void;
}

/** The position in seconds, some time after the player reported it. */
function positionAfter(now: MusicState['now'], playedMs: number): number | undefined {
  if (now?.pos_ms === undefined) return undefined;
  // A clock reading older than the report counts as no time passed. At 59,000 ms with 2,500 ms
  // played and a length of 60,000 ms, the result is 60 and not 61.5. A length of 0 means unknown
  // and sets no cap.
  return Math.min(now.pos_ms + Math.max(0, playedMs), now.dur_ms || Infinity) / 1_000;
}

/** The docked player of the server's music, shown in the speech bar's place while no reply is read. */
export function VoiceMusicBar({ music: { data, at }, onAnswer }: VoiceMusicBarProps) {
  const t = useTranslate();
  const navigate = useNavigate();
  // Made once in the state initializer, because a new transport in each render would lose the
  // pending action that the keys wait for.
  const [transport] = useState(() =>
    createTransport((action, fields) => soon('/music', sendMusicAction(action, fields))),
  );
  const pending = useStore(transport.pending);
  const busy = pending !== '';
  const [dragged, setDragged] = useState<number>();
  const [error, showError] = useTimedState<string>(failureMs);
  const { now } = data;

  // The key shows the wanted state at once: a pending resume reads as playing even while the last
  // report still says paused.
  const paused = pending === 'pause' || (pending !== 'resume' && now?.paused === true);
  const clock = useTicker(!paused, tickMs);
  // This asks the reported state, not `paused`: time counts from `at` only if the player was
  // running when it reported. A drag goes before both.
  const position = dragged ?? positionAfter(now, now?.paused ? 0 : clock - at);
  const length = now?.dur_ms ? now.dur_ms / 1_000 : undefined;
  const steps = musicStepKeys(data, (position ?? 0) * 1_000);
  const words = now ? nowPlayingWords(now) : '';

  const send = async (name: string, extra?: { to: number }) => {
    showError();
    // A failure ends here as text in the title, so callers get no rejection, and `onAnswer` is
    // called only with a real answer.
    const answer = await transport.send(name, extra).catch((thrown) => showError(errorText(thrown)));
    if (answer) onAnswer(answer);
  };
  const seekTo = async (seconds: number) => {
    // The dragged place is held until the request is over, or the line would jump back to the old
    // position meanwhile. The player is sent whole seconds, so 83.6 goes out as 84.
    setDragged(seconds);
    await send('seek', { to: Math.max(0, Math.round(seconds)) });
    // Another drag may have begun meanwhile.
    setDragged((place) => (place === seconds ? undefined : place));
  };
  const open = () => void navigate('/media');

  // Moving only changes what is shown; the request goes out at the end of the drag, and a
  // cancelled drag sends nothing.
  const seek = {
    pos: position,
    dur: length,
    label: t('media.position'),
    valueText: timeText(position, length),
    onMove: setDragged,
    onEnd: seekTo,
    onCancel: () => setDragged(undefined),
  };
  const title = (
    <button
      type="button"
      className={classNames('speech-title', error && 'failed')}
      title={words}
      aria-label={t('media.openNow', { title: words })}
      data-testid="voice-music-title"
      onClick={open}
    >
      <Equaliser on={!paused} />
      <span className="title-words" role={error ? 'alert' : undefined}>
        {error ?? words}
      </span>
    </button>
  );

  return (
    <MiniPlayerBar
      testId="voice-music"
      label={t('media.title')}
      titled
      titleSeek
      paused={paused}
      seek={length ? seek : null}
      end={remainingTime(position, length)}
      endTestId="voice-music-time"
      title={title}
      lead={<span />}
      full={<MoreKey label={t('media.fullPlayer')} onClick={open} />}
    >
      <MusicStepKey to="prev" allowed={steps.prev} busy={busy} onAction={send} />
      <MusicMainKey paused={paused} busy={busy} canStep={(to) => steps[to]} onAction={send} onHold={open} />
      <MusicStepKey to="next" allowed={steps.next} busy={busy} onAction={send} />
    </MiniPlayerBar>
  );
}
