/*
 * Shows the song at full size on the media page: heading, progress, action chips and a hint on how
 * to steer it. `SongNowPanel` reads the current song and hands it down, so the parts below can
 * rely on having one. The chips share one `useSongActions` object, so while one action runs they
 * all wait. Their presses go through `SongKey`, which works with the song identity that the panel
 * provides by context. A tune gets a level control, and loses the keep and vote chips and the
 * hint.
 */
import type { ComponentProps } from 'react';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { useTicker } from '~/lib/clock';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { StopIcon } from '~/speech/player/kit/icons';
import { Equaliser } from '~/speech/player/kit/PlayerKey';
import { PlayedContext, usePlayerPress } from '~/speech/player/kit/usePlayerPress';
import { useSongBackToReply, useStepNext } from '~/speech/player/playerSteps';
import { StepKey } from '~/speech/player/StepKey';
import { TuneLevel } from '~/speech/song/levels/SongVolume';
import { DislikeIcon, KeepIcon, LikeIcon, RadioIcon } from '~/speech/song/songIcons';
import {
  hasVideoId,
  type PlayingSong,
  songHint,
  songIdentity,
  songPosition,
  songTitleParts,
} from '~/speech/song/state/playingSong';
import { useSongActions } from '~/speech/song/state/songActions';
import { useSongVotes } from '~/speech/song/state/songVotes';
import { useSong } from '~/speech/song/useSong';
import './SongNowPanel.css';

function SongProgress({ song }: { song: PlayingSong }) {
  const t = useTranslate();
  const position = songPosition(song, useTicker(true, 1_000));
  // The full duration is preferred; when it is 0 or missing, the planned end stands in for it. The
  // bar's maximum falls back to 1 when both are 0, since a progress element needs a maximum above
  // zero.
  const length = song.dur_s || song.end_s;
  // True only when the song stops before its full length. With a duration of 240 and an end of 90,
  // the text names the fade at 90 while the bar still runs to 240. With no duration, 90 is also
  // the length, so it is shown as a plain clock time.
  const fades = song.end_s > 0 && song.end_s < length;
  const ending = fades ? t('song.fadesAt', { time: formatClock(song.end_s) }) : formatClock(length);
  return (
    <div className="song-now-progress">
      <progress
        aria-label={t('media.position')}
        max={length || 1}
        value={length ? Math.min(position, length) : position}
      />
      <span>{formatClock(position)}</span>
      <span>{song.kept ? t('song.kept') : ending}</span>
    </div>
  );
}

/** A key that means the song which one heard as the press began. */
function SongKey({ onClick, ...rest }: Omit<ComponentProps<typeof Key>, 'onClick'> & { onClick: () => void }) {
  // The press is noted in the capture phase of the pointer, before the click, and the click then
  // runs through the same `press` object. Both handlers come after the spread props, so a caller
  // cannot replace them by accident. The key has to stand inside `PlayedContext`.
  const press = usePlayerPress();
  return <Key {...rest} onPointerDownCapture={press.onPointerDownCapture} onClick={() => press.run(onClick)} />;
}

function SongChips({ song }: { song: PlayingSong }) {
  const t = useTranslate();
  const actions = useSongActions();
  const { songVote } = useSongVotes(song);
  const busy = Boolean(actions.busy);
  // Either vote disables both chips, while only a like changes the look and label of its chip.
  // Without a song key the two chips are not drawn at all.
  const hasVoted = songVote !== undefined;
  const liked = songVote === 'like';
  return (
    <>
      <div className="song-now-chips">
        {!song.tune && (
          <SongKey
            on={song.kept}
            aria-pressed={song.kept}
            aria-label={t(song.kept ? 'song.kept' : 'song.keepLabel')}
            disabled={song.kept}
            waits={busy}
            onClick={actions.keep}
          >
            <KeepIcon /> {t(song.kept ? 'song.kept' : 'song.keep')}
          </SongKey>
        )}
        <SongKey aria-label={t('song.stopLabel')} waits={busy} onClick={actions.stop}>
          <StopIcon /> {t('song.stop')}
        </SongKey>
        {!song.tune && song.key && (
          <>
            <SongKey
              on={liked}
              aria-label={t(liked ? 'song.liked' : 'song.likeLabel')}
              disabled={hasVoted}
              waits={busy}
              onClick={actions.like}
            >
              <LikeIcon on={liked} /> {t(liked ? 'song.liked' : 'song.like')}
            </SongKey>
            <SongKey aria-label={t('song.dislikeLabel')} disabled={hasVoted} waits={busy} onClick={actions.dislike}>
              <DislikeIcon /> {t('song.dislike')}
            </SongKey>
          </>
        )}
        {hasVideoId(song) && (
          <SongKey aria-label={t('song.radioLabel')} waits={busy} onClick={actions.radio}>
            <RadioIcon /> {t(actions.busy === 'radio' ? 'song.radioStarting' : 'song.radio')}
          </SongKey>
        )}
      </div>
      {actions.error && <Note failed>{t('song.failed', { error: actions.error })}</Note>}
    </>
  );
}

interface SongNowPanelProps {
  /** Shows a back button while there is no reply to step back to. */
  back?: boolean;
  /** Brings the reply that is being read into view. */
  onReply?: () => void;
}

/** The large view of the song beside the replies, for the media page; nothing without a song. */
export function SongNowPanel({ back, onReply }: SongNowPanelProps) {
  const t = useTranslate();
  const song = useSong();
  // A step back to a reply wins over the plain back button; `back` matters only when this gives no
  // step.
  const backStep = useSongBackToReply({ show: onReply });
  const nextStep = useStepNext();
  // This return has to stay below the hooks: a song may come or go between renders, and React
  // needs the same hooks each time.
  if (!song) return null;
  // The artist may be empty, and its line is then left out.
  const { title, artist } = songTitleParts(song);
  return (
    <section className="song-now" aria-label={t('song.region')} data-testid="song-now">
      <div className="song-now-head">
        {backStep ? <StepKey dir="back" step={backStep} /> : back && <BackButton />}
        <div>
          <p className="song-now-kicker">
            <Equaliser on /> {t(song.tune ? 'song.tuneKicker' : 'song.kicker')}
          </p>
          <h2>{title}</h2>
          {artist && <p className="hint">{artist}</p>}
        </div>
        <StepKey dir="next" step={nextStep} />
      </div>
      <SongProgress song={song} />
      {song.tune && <TuneLevel />}
      <PlayedContext value={songIdentity(song)}>
        <SongChips song={song} />
      </PlayedContext>
      {!song.tune && <p className="hint">{t(songHint(song))}</p>}
    </section>
  );
}
