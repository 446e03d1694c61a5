/*
 * Shows the playing tune as a single line with three controls: the name opens the media page, the
 * level sits inline, and the last key stops the song. It holds no state of its own, and stays
 * until VoiceInput no longer renders it. VoiceInput loads it on demand, so a static import
 * elsewhere would undo that split.
 */
import { useNavigate } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { StopIcon } from '~/speech/player/kit/icons';
import { Equaliser, PlayerKey } from '~/speech/player/kit/PlayerKey';
import { TuneLevel } from '~/speech/song/levels/SongVolume';
import { type PlayingSong, songTitleText } from '~/speech/song/state/playingSong';
import { stopSong } from '~/speech/song/state/songActions';
import './voiceLines.css';

/** The tune that plays while the user waits for a reply: its name, its level, and a key that stops it. */
export function TuneRow({ song }: { song: PlayingSong }) {
  const t = useTranslate();
  const navigate = useNavigate();
  // The route state asks the media page for its `now` tab with the song. `stopSong` is wrapped so
  // that it does not receive the click event.
  return (
    <section className="voice-line tune-row" aria-label={t('song.tuneRegion')} data-testid="tune-row">
      <button
        type="button"
        className="tune-row-name"
        data-testid="tune-row-name"
        title={t('song.openNow')}
        onClick={() => navigate('/media', { state: { tab: 'now', song: true } })}
      >
        <Equaliser on />
        <span>{songTitleText(song)}</span>
      </button>
      <TuneLevel compact />
      <PlayerKey label={t('song.stopLabel')} data-testid="tune-row-stop" onClick={() => stopSong()}>
        <StopIcon />
      </PlayerKey>
    </section>
  );
}
