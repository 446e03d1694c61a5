/*
 * Builds the block above the tabs: a row for the running download or the Now tab, the compact
 * player on list tabs, and the strip of lists. TopBlock decides which of them show, and ListPlayer
 * chooses between the practice player and the music player. Position updates stay inside
 * SeekingBar, so the title and keys are not redrawn with them. Unlike the row and the strip, the
 * player can be absent until something has played or begun to start.
 */
import { ChevronRight, Music } from 'lucide-react';
import { type ComponentProps, useId, useState } from 'react';
import type { NowPlaying } from '~/core/api/media/music';
import { languageTag, useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { dotted } from '~/lib/text';
import { useOpenNowPlayingAbout } from '~/media/now/playingAbout';
import { TrackStepKey, useSeek } from '~/media/player/controls';
import { DownloadRow } from '~/media/player/DownloadRow';
import { useMediaDownloads, useMusic, usePlayer, usePlayerBusy, usePlayerState } from '~/media/player/MusicPlayer';
import { canStep, isPaused, orderDownloads, playingTitle, positioned } from '~/media/player/playback';
import { usePracticePage } from '~/media/practice/page/practicePage';
import { ToggleStrip } from '~/media/ui/choices';
import { MediaArt } from '~/media/ui/MediaArt';
import { WaitingContext } from '~/shell/ui/Button';
import { PauseIcon, PlayIcon } from '~/speech/player/kit/icons';
import { MiniPlayerBar } from '~/speech/player/kit/MiniPlayerBar';
import { Equaliser, MoreKey } from '~/speech/player/kit/PlayerKey';
import { remainingTime } from '~/speech/player/kit/playerTexts';
import { MusicMainKey } from '~/speech/song/bar/musicKeys';
import { useMediaPage } from './mediaContext';
import { canShow, type MediaTab, type TabAvailability, tabNames } from './tabNames';
import { tabs } from './tabs';

const LazyPracticeMiniPlayer = lazyPart(
  async () => (await import('~/media/practice/page/PracticeMiniPlayer')).PracticeMiniPlayer,
);

/** Only this part follows the position; the title and the keys come in as props and are not rendered again. */
function SeekingBar({ idle, ...props }: ComponentProps<typeof MiniPlayerBar> & { idle: boolean }) {
  const { seek, time } = useSeek();
  // An idle bar keeps its line although nothing has a duration. With a track whose duration is 0
  // or unknown, the line is left out.
  const hasLine = idle || seek.dur;
  return (
    <MiniPlayerBar {...props} seek={hasLine ? seek : null} end={remainingTime(seek.pos, seek.dur)} endTitle={time} />
  );
}

function MainKey({ paused }: { paused: boolean }) {
  const player = usePlayer();
  const busy = usePlayerBusy();
  const openNowPlayingAbout = useOpenNowPlayingAbout();
  return (
    <MusicMainKey
      paused={paused}
      busy={busy}
      canStep={(to) => canStep(player.state.get(), to)}
      onAction={(action) => player.act(action)}
      onHold={openNowPlayingAbout}
    />
  );
}

/** The compact player above the lists. */
function MusicMiniPlayer({ now }: { now: NowPlaying | undefined }) {
  const t = useTranslate();
  // Ties the cover to the title button: the cover is a label for this id, so a click on it presses
  // the button and opens the Now tab.
  const titleKey = useId();
  const { showNow } = useMediaPage();
  // Having no track counts as paused, whatever the player's own state says, so the equaliser
  // stands still and the main key gets `paused` too.
  const paused = usePlayerState(isPaused) || !now;
  const starts = usePlayerState(({ startsBy }) => startsBy !== undefined);
  const radioOn = useMusic(({ radio }) => radio?.on);
  const art = useMusic((data) => data.art);
  const idleText = radioOn ? 'media.radioOn' : 'media.nothing';
  // A track's own words come first. Without one, a pending start outranks the radio: with
  // `startsBy` set and the radio on, the title reads as loading, and only once the start is over
  // does it say that the radio is on.
  const words = now ? dotted(playingTitle(now), now.artist || now.chapter) : t(starts ? 'common.loading' : idleText);
  const title = (
    <button
      id={titleKey}
      type="button"
      className="speech-title"
      aria-label={t('media.openNow', { title: words })}
      onClick={showNow}
    >
      <Equaliser on={!paused} />
      <span className="title-words">{words}</span>
    </button>
  );
  return (
    <SeekingBar
      idle={!now}
      label={t('media.title')}
      testId="media-mini-player"
      titled
      paused={paused}
      title={title}
      lead={
        <label className="mini-cover" htmlFor={titleKey}>
          <MediaArt src={art} />
        </label>
      }
      full={<MoreKey label={t('media.fullPlayer')} onClick={showNow} />}
    >
      <WaitingContext value={!now}>
        <TrackStepKey to="prev" />
        <MainKey paused={paused} />
        <TrackStepKey to="next" />
      </WaitingContext>
    </SeekingBar>
  );
}

/** The player above a list. Once it has been there it stays, so that the list doesn't move when something ends. */
function ListPlayer() {
  // TopBlock gives this a key made of the tab, so changing tabs mounts it anew and `stays` begins
  // at false again. Within one tab it goes from false to true and not back.
  const player = usePlayer();
  const { showNow } = useMediaPage();
  const practicePage = usePracticePage();
  const now = useMusic(positioned);
  const starts = usePlayerState(({ startsBy }) => startsBy !== undefined);
  const [stays, setStays] = useState(false);
  // Setting state during render makes React render again at once, before the children, so the bar
  // doesn't appear a frame late. The `!stays` check is what ends this; without it the component
  // would render without end.
  if (!stays && (practicePage || now || starts)) setStays(true);
  // Practice takes precedence over music. The return stands after all hooks, since their number
  // must not differ between renders.
  if (practicePage) return <LazyPracticeMiniPlayer page={practicePage} onOpen={showNow} onError={player.fail} />;
  // When a track ends, `now` becomes undefined and `stays` is still true, so the bar remains in
  // its idle form.
  return stays && <MusicMiniPlayer now={now} />;
}

/**
 * Pausing counts only with a positioned track. With the radio on and no such track, the play icon
 * shows even if the player reports itself paused; with neither, the note shows.
 */
function StateMark() {
  const now = useMusic(positioned);
  const radioOn = useMusic(({ radio }) => radio?.on);
  const paused = usePlayerState(isPaused);
  if (now && paused) return <PauseIcon />;
  return now || radioOn ? <PlayIcon /> : <Music size="1em" aria-hidden />;
}

/**
 * The row is a pressed button while the Now tab shows, and the arrow appears only when it leads
 * away from another tab.
 */
function NowRow({ shown, station }: { shown: boolean; station?: string }) {
  const t = useTranslate();
  const { showNow } = useMediaPage();
  return (
    <button
      type="button"
      className="media-now-row"
      aria-label={t('media.title')}
      aria-pressed={shown}
      data-testid="media-now-row"
      onClick={showNow}
    >
      <StateMark />
      {t('media.title')}
      <span className="now-row-station">{station}</span>
      {!shown && <ChevronRight size="1.1em" aria-hidden />}
    </button>
  );
}

/** What stands above every tab: the way to the Now tab, or a running download, the compact player and the tab strip. */
export function TopBlock({ tab, available }: { tab: MediaTab; available: TabAvailability }) {
  const t = useTranslate();
  const page = useMediaPage();
  const practicePage = usePracticePage();
  const now = useMusic(positioned);
  // The station is taken only while the radio is on, so a title left over in `current` after it
  // was turned off doesn't show.
  const station = useMusic(({ radio }) => (radio?.on ? radio.current?.title : undefined));
  // The first download in this order gets the row and the others are merely counted: with three
  // running, `more` is 2.
  const [download, ...otherDownloads] = orderDownloads(useMediaDownloads());
  const isList = tab !== 'now';
  // The open tab stays in the strip even when the server can't show it, so that the strip's value
  // has a matching choice. The Now tab is left out because the row above leads there. Sorting goes
  // by the translated label under the rules of the user's language, so the order can differ
  // between languages; it works on the new array and leaves `tabNames` as it is.
  const lists = tabNames
    .filter((name) => name !== 'now' && (name === tab || canShow(name, available)))
    .map((value) => ({ value, label: t(tabs[value].label) }))
    .sort((one, other) => one.label.localeCompare(other.label, languageTag()));

  // The station is named in the row only on a list tab where neither a track nor a practice page
  // takes the player below.
  return (
    <div className="media-top">
      {/* Both lead to the Now tab and are of one height, so that no list moves when a download begins or ends. */}
      {isList && download ? (
        <DownloadRow download={download} more={otherDownloads.length} onOpen={page.showNow} />
      ) : (
        <NowRow shown={!isList} station={isList && !now && !practicePage ? station : undefined} />
      )}
      {isList && <ListPlayer key={tab} />}
      <ToggleStrip label={t('media.sections')} value={tab} choices={lists} onChoose={page.showTab} />
    </div>
  );
}
