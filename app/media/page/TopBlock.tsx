import { ChevronRight, Music } from 'lucide-react';
import { languageTag, useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { DownloadRow } from '~/media/player/downloads/DownloadRow';
import { orderDownloads } from '~/media/player/downloads/downloads';
import { isPaused, positioned } from '~/media/player/playback';
import { useMediaDownloads, useMusic, usePlayer, usePlayerState } from '~/media/player/usePlayer';
import { usePracticePage } from '~/media/practice/page/practicePage';
import { ToggleStrip } from '~/media/ui/choices/ToggleStrip';
import { PauseIcon, PlayIcon } from '~/speech/player/kit/icons';
import { MusicMiniPlayer } from './MusicMiniPlayer';
import { useMediaPage } from './mediaContext';
import { canShow, type MediaTab, type TabAvailability, tabNames } from './tabNames';
import { tabs } from './tabs';

const LazyPracticeMiniPlayer = lazyPart(
  async () => (await import('~/media/practice/page/PracticeMiniPlayer')).PracticeMiniPlayer,
);

function StateMark() {
  const now = useMusic(positioned);
  const radioOn = useMusic(({ radio }) => radio?.on);
  const paused = usePlayerState(isPaused);
  if (now && paused) return <PauseIcon />;
  return now || radioOn ? <PlayIcon /> : <Music size="1em" aria-hidden />;
}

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

/** What stands above every tab: the way to the Now tab, the compact player, the tab strip and a running download. */
export function TopBlock({ tab, available }: { tab: MediaTab; available: TabAvailability }) {
  const t = useTranslate();
  const page = useMediaPage();
  const player = usePlayer();
  const practicePage = usePracticePage();
  const now = useMusic(positioned);
  const station = useMusic(({ radio }) => (radio?.on ? radio.current?.title : undefined));
  const [download, ...otherDownloads] = orderDownloads(useMediaDownloads());
  const isList = tab !== 'now';
  const lists = tabNames
    .filter((name) => name !== 'now' && (name === tab || canShow(name, available)))
    .map((value) => ({ value, label: t(tabs[value].label) }))
    .sort((one, other) => one.label.localeCompare(other.label, languageTag()));

  return (
    <div className="media-top">
      <NowRow shown={!isList} station={isList && !now && !practicePage ? station : undefined} />
      {isList && practicePage && (
        <LazyPracticeMiniPlayer page={practicePage} onOpen={page.showNow} onError={player.fail} />
      )}
      {isList && !practicePage && now && <MusicMiniPlayer now={now} />}
      <ToggleStrip label={t('media.sections')} value={tab} choices={lists} onChoose={page.showTab} />
      {isList && download && <DownloadRow download={download} more={otherDownloads.length} onOpen={page.showNow} />}
    </div>
  );
}
