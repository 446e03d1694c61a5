import type { Ref } from 'react';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { useTicker } from '~/lib/clock';
import { classNames } from '~/lib/dom/classNames';
import { useTimedState } from '~/lib/useTimedState';
import { StopIcon } from '~/speech/player/kit/icons';
import { MiniPlayerBar } from '~/speech/player/kit/MiniPlayerBar';
import { Equaliser, MoreKey, PlayerKey } from '~/speech/player/kit/PlayerKey';
import { remainingTime, timeText } from '~/speech/player/kit/playerTexts';
import { useSongBackToReply, useStepNext } from '~/speech/player/steps/playerSteps';
import { StepKey } from '~/speech/player/steps/StepKey';
import { MusicShareSlider } from '~/speech/song/levels/MusicShareSlider';
import { TuneLevel } from '~/speech/song/levels/TuneLevel';
import { SwitchIcon, VolumeIcon } from '~/speech/song/songIcons';
import { type PlayingSong, songEnd, songPosition, songTitleText } from '~/speech/song/state/playingSong';
import { useSongActions } from '~/speech/song/state/useSongActions';
import { useSong } from '~/speech/song/useSong';
import { OutroKeys } from './OutroKeys';
import { useNowTab } from './useNowTab';
import './SongBar.css';

const volumeOpenMs = 4_000;

interface SongBarProps {
  /** It stands in the place of a thread's speech bar. */
  inThread?: boolean;
  /** Offers a key that switches to the reply's player. */
  onReply?: () => void;
  titleRef?: Ref<HTMLButtonElement>;
}

/** The docked player of the song beside the replies; nothing without a song. */
export function SongBar(props: SongBarProps) {
  const song = useSong();
  return song && <PlayingSongBar song={song} {...props} />;
}

function PlayingSongBar({ song, inThread, onReply, titleRef }: SongBarProps & { song: PlayingSong }) {
  const t = useTranslate();
  const actions = useSongActions();
  const nowTab = useNowTab();
  const back = useSongBackToReply({ show: () => nowTab.open('reply') });
  const next = useStepNext();
  const [volumeAsked, showVolume] = useTimedState<true>(volumeOpenMs);
  const volumeOpen = Boolean(volumeAsked) && !song.tune;

  const position = songPosition(song, useTicker(true, 1_000));
  const end = songEnd(song);
  const clocks = end > 0 ? timeText(position, end) : undefined;
  const time = end > 0 ? remainingTime(position, end) : formatClock(position);
  const radioNote = actions.busy === 'radio' ? t('song.radioStarting') : '';
  const note = actions.error ? t('song.failed', { error: actions.error }) : radioNote;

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

  return (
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
}
