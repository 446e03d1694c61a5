/*
 * Shows keys that fit what plays and sends each press to the player as an action with optional
 * fields. The state that the keys display is read back from the player, not kept here, so a key
 * turns over when the player's state does. `ActionKey` carries the shared behaviour, and
 * `VoteKeys` and `RadioKeys` choose which keys appear and whether a press does or undoes
 * something. `ActionKeys` arranges them and tells the keys below it which item is playing.
 */
import { History, Info, Sparkles } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ActionFields } from '~/core/api/media/transport';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { usePracticeCatalog } from '~/media/page/mediaContext';
import { isLiked, useMusic, usePlayer, usePlayerBusy, usePlayerState, useUnderWay } from '~/media/player/MusicPlayer';
import { isYoutubeId } from '~/media/player/mediaNames';
import { isRadioAvailable } from '~/media/player/playback';
import { SleepTimer } from '~/media/player/SleepTimer';
import { itemKey } from '~/media/player/votes';
import { CaptionedKey } from '~/media/ui/CaptionedKey';
import { StopIcon } from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { PlayedContext } from '~/speech/player/kit/usePlayerPress';
import { RotationDial } from '~/speech/song/bar/RotationDial';
import { BedIcon, DislikeIcon, LikeIcon, RadioIcon } from '~/speech/song/songIcons';
import { useOpenNowPlayingAbout } from './playingAbout';

interface ActionKeyProps {
  caption: string;
  label: string;
  /**
   * Falls back to `label`; given where the tooltip should differ from the accessible name.
   */
  title?: string;
  /** Given for a key that toggles. */
  on?: boolean;
  action: string;
  fields?: ActionFields;
  atOnce?: boolean;
  children: ReactNode;
}

/**
 * Waits while the player is busy or while this action with these fields is under way. The same
 * `fields` therefore serve the press and the check. Without `on`, `aria-pressed` stays undefined,
 * so a key that doesn't toggle is not announced as a toggle.
 */
function ActionKey({ caption, label, title = label, on, action, fields, atOnce, children }: ActionKeyProps) {
  const player = usePlayer();
  const busy = usePlayerBusy();
  const isUnderWay = useUnderWay();
  return (
    <CaptionedKey caption={caption}>
      <PlayerKey
        className={classNames(on && 'on')}
        label={label}
        title={title}
        aria-pressed={on}
        atOnce={atOnce}
        waits={busy || isUnderWay(action, fields)}
        onClick={() => player.act(action, fields)}
      >
        {children}
      </PlayerKey>
    </CaptionedKey>
  );
}

/** The radio and its votes know songs by their video id. */
const useIsRadioSong = () => useMusic((data) => isRadioAvailable(data) && isYoutubeId(data.now?.media_id));

/**
 * Each toggle sends the opposite of the current state: a liked song sends 'unlike', and a
 * suggested backing sends 'bed' with `off`. The backing key also shows for a song that the radio
 * can't use if it is already suggested, so that the suggestion can be taken back.
 */
function VoteKeys() {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  const liked = usePlayerState(isLiked);
  // Comparing with true turns missing data into false, which keeps the key a toggle that is not
  // pressed.
  const isBacking = useMusic(({ bed }) => bed?.suggested) === true;
  // Undefined hides the dial, but a level of 0 still shows it.
  const rotation = useMusic((data) => data.rotation);
  const isRadioSong = useIsRadioSong();
  return (
    <>
      <ActionKey
        caption={t('media.like')}
        label={t(liked ? 'media.unlike' : 'media.like')}
        on={liked}
        action={liked ? 'unlike' : 'like'}
      >
        <LikeIcon on={liked} />
      </ActionKey>
      {(isBacking || isRadioSong) && (
        <ActionKey
          caption={t('media.capBacking')}
          label={t(isBacking ? 'media.bedSuggested' : 'media.bedSuggest')}
          on={isBacking}
          action="bed"
          fields={isBacking ? { off: true } : {}}
        >
          <BedIcon />
        </ActionKey>
      )}
      {isRadioSong && rotation !== undefined && (
        <CaptionedKey caption={t('media.rotation')}>
          <RotationDial
            level={rotation}
            waits={busy}
            testId="now-rotation"
            onStep={(step) => player.act('rotation', { step })}
          />
        </CaptionedKey>
      )}
    </>
  );
}

/**
 * `RadioKeys` uses these both to send a request and to ask whether it is under way, so the two
 * uses can't drift apart.
 */
const startDj = { dj: true };
const resumeRadio = { resume: true };

/**
 * While the radio is on, its key stops it and the keys for the DJ and for resuming are hidden. The
 * stop key stays even when the current song is no radio song, or the radio could not be ended from
 * here.
 */
function RadioKeys() {
  const t = useTranslate();
  const on = useMusic(({ radio }) => radio?.on) === true;
  // Undefined when there is no earlier radio to return to, which hides the key for resuming.
  const last = useMusic(({ radio }) => radio?.last?.title);
  const available = useMusic(isRadioAvailable);
  // Shows the dislike key even with the radio off, so that the verdict can be withdrawn.
  const disliked = useMusic(({ verdict }) => verdict === 'dislike');
  const isRadioSong = useIsRadioSong();
  const isUnderWay = useUnderWay();
  // A plain start, a DJ start and a resume all count, whichever key was pressed. Stopping sends
  // `off`, which is not in this list.
  const starting = [{}, startDj, resumeRadio].some((fields) => isUnderWay('radio', fields));
  // The title at rest; 'media.radioStarting' replaces it while a start is under way.
  const restingTitle = on ? 'media.radioOn' : 'media.radio';
  return (
    <>
      {(on || isRadioSong) && (
        <ActionKey
          caption={t('media.radio')}
          label={t(on ? 'media.radioStop' : 'media.radioStart')}
          title={t(starting ? 'media.radioStarting' : restingTitle)}
          on={on}
          action="radio"
          fields={on ? { off: true } : {}}
        >
          {starting ? '…' : <RadioIcon />}
        </ActionKey>
      )}
      {!on && available && (
        <ActionKey
          caption={t('media.capDj')}
          label={t('media.djStart')}
          title={t('media.dj')}
          action="radio"
          fields={startDj}
        >
          <Sparkles aria-hidden />
        </ActionKey>
      )}
      {!on && last !== undefined && (
        <ActionKey
          caption={t('media.capRadioBack')}
          label={t('media.radioBack', { title: last })}
          action="radio"
          fields={resumeRadio}
        >
          <History aria-hidden />
        </ActionKey>
      )}
      {(on || disliked) && (
        <ActionKey
          caption={t('media.dislike')}
          label={t(disliked ? 'media.undislike' : 'media.dislikeLabel')}
          title={t(disliked ? 'media.undislike' : 'media.dislike')}
          on={disliked}
          action={disliked ? 'undislike' : 'dislike'}
        >
          <DislikeIcon />
        </ActionKey>
      )}
    </>
  );
}

/** The captioned keys under the transport: votes, sleep timer, stop, radio and About. */
export function ActionKeys() {
  const t = useTranslate();
  // The sleep timer appears only once the catalogue has loaded and has a `sleep` entry.
  const { list } = usePracticeCatalog();
  const openNowPlayingAbout = useOpenNowPlayingAbout();
  // An empty string stands for nothing playing, so the context value is a string in either case.
  const playing = useMusic(itemKey) ?? '';
  return (
    // "Not this" brings the next song, which a second press must not reject unheard.
    <PlayedContext value={playing}>
      <div className="now-keys">
        <VoteKeys />
        {list?.sleep && <SleepTimer sleep={list.sleep} />}
        <ActionKey caption={t('media.stop')} label={t('media.stop')} action="stop" atOnce>
          <StopIcon />
        </ActionKey>
        <RadioKeys />
        <CaptionedKey caption={t('media.about')}>
          <PlayerKey label={t('media.aboutLabel')} title={t('media.about')} onClick={openNowPlayingAbout}>
            <Info aria-hidden />
          </PlayerKey>
        </CaptionedKey>
      </div>
    </PlayedContext>
  );
}
