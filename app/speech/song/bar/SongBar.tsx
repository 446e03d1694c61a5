/*
 * Builds the small docked player for a song and, around it, a version with a tip for the controls
 * stack. The bar reads the position once a second, and one `useSongActions` object serves its
 * keys, its busy state and its error text. Two things decide which keys show: a tune gets a level
 * control in place of the votes and the volume key, and an open volume slider takes the place of
 * the votes, the stop key and the switch to the reply. Opening the large view goes through
 * `useNowTab`, which passes the wanted part as router state.
 */
import { type Ref, useRef } from 'react';
import { useMatch, useNavigate } from 'react-router';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { useTicker, useTimedState } from '~/lib/clock';
import { classNames } from '~/lib/dom/classNames';
import { Tip } from '~/shell/tips/Tip';
import { useTip } from '~/shell/tips/useTip';
import { StopIcon } from '~/speech/player/kit/icons';
import { MiniPlayerBar } from '~/speech/player/kit/MiniPlayerBar';
import { Equaliser, MoreKey, PlayerKey } from '~/speech/player/kit/PlayerKey';
import { remainingTime, timeText } from '~/speech/player/kit/playerTexts';
import { PlayedContext } from '~/speech/player/kit/usePlayerPress';
import { useSongBackToReply, useStepNext } from '~/speech/player/playerSteps';
import { StepKey } from '~/speech/player/StepKey';
import { MusicShareSlider, TuneLevel } from '~/speech/song/levels/SongVolume';
import { BedIcon, DislikeIcon, KeepIcon, LikeIcon, RadioIcon, SwitchIcon, VolumeIcon } from '~/speech/song/songIcons';
import { songTipKey, useSongTipDone } from '~/speech/song/state/phoneSong';
import {
  hasVideoId,
  type PlayingSong,
  songEnd,
  songHint,
  songIdentity,
  songPosition,
  songTitleText,
} from '~/speech/song/state/playingSong';
import { type SongActions, useSongActions } from '~/speech/song/state/songActions';
import { useSongVotes } from '~/speech/song/state/songVotes';
import { RotationDial } from './RotationDial';
import './SongBar.css';

const volumeOpenMs = 4_000;

/** Opens the media page's Now tab on the song or on the reply, and says whether that page is open already. */
function useNowTab() {
  const navigate = useNavigate();
  const isOpen = useMatch('/media') !== null;
  // With the media page open already, the entry is replaced, so repeated taps do not pile up
  // copies of `/media` that one must step back through. The state names the tab and sets either
  // `song` or `reply` to true.
  const open = (shown: 'song' | 'reply') =>
    void navigate('/media', { state: { tab: 'now', [shown]: true }, replace: isOpen });
  return { isOpen, open };
}

/** The keys of an outro: the votes on it, its radio, and letting it play to the end. */
function OutroKeys({ song, actions }: { song: PlayingSong; actions: SongActions }) {
  const t = useTranslate();
  // `rotation` stays undefined when there is no level to show, and the dial is then left out
  // altogether instead of standing there disabled.
  const { songVote, rotation, bedSuggested } = useSongVotes(song);
  const busy = Boolean(actions.busy);
  // One vote of either kind closes both vote keys, and a song without a key cannot be voted on at
  // all. Keeping the song does not depend on this.
  const cannotVote = !song.key || songVote !== undefined;
  const liked = songVote === 'like';
  // The bed, rotation and radio controls need a video id. The dial also takes that id as its React
  // key, so another song gets a fresh dial and a pull begun on the old one is not carried over.
  const hasVideo = hasVideoId(song);
  return (
    <>
      <PlayerKey
        label={t(liked ? 'song.liked' : 'song.likeLabel')}
        aria-pressed={liked}
        disabled={cannotVote}
        waits={busy}
        onClick={actions.like}
      >
        <LikeIcon on={liked} />
      </PlayerKey>
      {hasVideo && (
        <PlayerKey
          label={t(bedSuggested ? 'media.bedSuggested' : 'media.bedSuggest')}
          aria-pressed={bedSuggested}
          waits={busy}
          data-testid="song-bed"
          onClick={actions.bed}
        >
          <BedIcon />
        </PlayerKey>
      )}
      {hasVideo && rotation !== undefined && (
        <RotationDial
          key={song.video_id}
          level={rotation}
          waits={busy}
          onStep={(step) => actions.rotate(song, step)}
          testId="song-rotation"
        />
      )}
      <PlayerKey label={t('song.dislikeLabel')} disabled={cannotVote} waits={busy} onClick={actions.dislike}>
        <DislikeIcon />
      </PlayerKey>
      {hasVideo && (
        <PlayerKey label={t('song.radioLabel')} waits={busy} onClick={actions.radio}>
          <RadioIcon />
        </PlayerKey>
      )}
      <PlayerKey
        label={t(song.kept ? 'song.kept' : 'song.keepLabel')}
        aria-pressed={song.kept}
        disabled={song.kept}
        waits={busy}
        onClick={actions.keep}
      >
        <KeepIcon />
      </PlayerKey>
    </>
  );
}

interface SongBarProps {
  song: PlayingSong;
  /** It stands in the place of a thread's speech bar. */
  inThread?: boolean;
  /** Offers a key that switches to the reply's player. */
  onReply?: () => void;
  titleRef?: Ref<HTMLButtonElement>;
}

/** The docked player of the song beside the replies. */
export function SongBar({ song, inThread, onReply, titleRef }: SongBarProps) {
  const t = useTranslate();
  const actions = useSongActions();
  const nowTab = useNowTab();
  // Stepping back to the reply also opens the Now tab on it, through the same `useNowTab` as the
  // title.
  const back = useSongBackToReply({ show: () => nowTab.open('reply') });
  const next = useStepNext();
  const [volumeAsked, showVolume] = useTimedState<true>(volumeOpenMs);
  // A tune has no volume slider, so it overrules a slider that was asked for just before. Without
  // this the stop key, which hides behind an open slider, would be missing for the tune.
  const volumeOpen = Boolean(volumeAsked) && !song.tune;

  const position = songPosition(song, useTicker(true, 1_000));
  // An end of 0 or less counts as unknown: the bar then has no seek line and no clocks, and shows
  // the time played instead of the time left.
  const end = songEnd(song);
  const clocks = end > 0 ? timeText(position, end) : undefined;
  const time = end > 0 ? remainingTime(position, end) : formatClock(position);
  const radioNote = actions.busy === 'radio' ? t('song.radioStarting') : '';
  // A failure goes before the note that the radio is starting. Without either this is an empty
  // string, so the title falls back to the song's name and the time at the end of the bar returns.
  const note = actions.error ? t('song.failed', { error: actions.error }) : radioNote;

  // The button stays clickable on the media page, but a press does nothing there, and its tooltip
  // is dropped to match.
  const title = (
    <button
      ref={titleRef}
      type="button"
      className={classNames('speech-title', actions.error && 'failed')}
      title={nowTab.isOpen ? undefined : t('song.openNow')}
      data-testid="song-title"
      onClick={() => nowTab.isOpen || nowTab.open('song')}
    >
      <Equaliser on />
      <span className="title-words" aria-live="polite">
        {note || songTitleText(song)}
      </span>
    </button>
  );
  // Eight keys fill the key row of a small phone, so these stand beside the title.
  const titleKeys = (
    <>
      {!inThread && <StepKey dir="next" step={next} />}
      {onReply && !volumeOpen && (
        <PlayerKey className="muted" label={t('song.showReply')} data-testid="song-switch" onClick={() => onReply()}>
          <SwitchIcon />
        </PlayerKey>
      )}
      <MoreKey label={t('song.openNow')} onClick={() => nowTab.open('song')} />
    </>
  );

  // With a video id and a known rotation, the votes come to six controls: like, bed, dial,
  // dislike, radio and keep. Volume and stop make eight, which is the full row, so another key
  // here needs a place elsewhere.
  const bar = (
    <MiniPlayerBar
      className="song-bar"
      label={t('song.region')}
      testId="song-bar"
      titled
      seek={end > 0 ? { pos: position, dur: end, label: t('media.position'), valueText: clocks } : null}
      end={note ? undefined : time}
      endTitle={clocks}
      title={title}
      titleBack={<StepKey dir="back" step={back} />}
      titleNext={titleKeys}
    >
      {song.tune && <TuneLevel compact />}
      {!song.tune && !volumeOpen && <OutroKeys song={song} actions={actions} />}
      {!song.tune && (
        <PlayerKey
          label={t('song.volumeLabel')}
          aria-pressed={volumeOpen}
          aria-expanded={volumeOpen}
          data-testid="song-volume"
          atOnce
          onClick={() => showVolume(volumeOpen ? undefined : true)}
        >
          <VolumeIcon />
        </PlayerKey>
      )}
      {volumeOpen && <MusicShareSlider onUsed={() => showVolume(true)} />}
      {!volumeOpen && (
        <PlayerKey label={t('song.stopLabel')} waits={Boolean(actions.busy)} onClick={actions.stop}>
          <StopIcon />
        </PlayerKey>
      )}
    </MiniPlayerBar>
  );
  // The song's identity reaches the whole bar through context, the title keys included, so a key
  // added anywhere inside is covered too.
  return <PlayedContext value={songIdentity(song)}>{bar}</PlayedContext>;
}

/** The song bar of the controls stack, under a tip for the first few songs. */
export function DockedSongBar({ song }: { song: PlayingSong }) {
  const t = useTranslate();
  const nowTab = useNowTab();
  const tipDone = useSongTipDone();
  // The tip is held back for a song that is kept already, while the media page is open, and once
  // the tip counts as done.
  const [tipShown, closeTip, endTip] = useTip(songTipKey, 3, !song.kept && !nowTab.isOpen && !tipDone);
  // The tip is drawn before the button exists, so it gets a function that reads this ref later and
  // not the element itself.
  const title = useRef<HTMLButtonElement>(null);
  return (
    <>
      {tipShown && (
        <Tip name="song-tip" aim={() => title.current} onClose={closeTip} onNever={endTip}>
          {t(songHint(song))}
        </Tip>
      )}
      <SongBar song={song} titleRef={title} />
    </>
  );
}
