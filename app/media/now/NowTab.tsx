import { MessageCircle } from 'lucide-react';
import { useLocation, useNavigate } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { parseArrival } from '~/media/page/MediaPageModel';
import { useMediaPage, usePracticeCatalog } from '~/media/page/mediaContext';
import { DownloadRow } from '~/media/player/downloads/DownloadRow';
import { orderDownloads } from '~/media/player/downloads/downloads';
import { MoodChooser } from '~/media/player/mood/MoodChooser';
import { positioned, whereLabel } from '~/media/player/playback';
import { useMediaDownloads, useMusic, usePlayer } from '~/media/player/usePlayer';
import { usePracticePage } from '~/media/practice/page/practicePage';
import { isVideoSiteItem } from '~/media/practice/practiceItems';
import { Note } from '~/shell/ui/Note';
import { SongNowPanel } from '~/speech/song/bar/SongNowPanel';
import { useSong } from '~/speech/song/useSong';
import { useSpeech } from '~/speech/store/useSpeech';
import { FullPlayer } from './FullPlayer';
import { NothingPlaying, RadioOnly } from './IdleStates';
import { OutputKey } from './OutputKey';
import './nowTab.css';

const LazyReplyCard = lazyPart(async () => (await import('./reply/ReplyCard')).ReplyCard);
const LazyPracticeNowCard = lazyPart(
  async () => (await import('~/media/practice/page/PracticeNowCard')).PracticeNowCard,
);

function PracticeCard({ id }: { id: string }) {
  const player = usePlayer();
  const page = useMediaPage();
  const isListed = usePracticeCatalog().list?.items.some((item) => item.id === id && isVideoSiteItem(item));
  return (
    <LazyPracticeNowCard onError={player.fail} onAbout={isListed ? () => page.openPracticeAbout(id) : undefined} />
  );
}

function MoveNote() {
  const t = useTranslate();
  const move = useMusic((data) => data.move);
  const where = useMusic((data) => whereLabel(data.where, data.move?.to ?? ''));
  if (move?.state === 'moving') return <Note>{t('media.moving', { where })}</Note>;
  return move?.state === 'failed' && <Note failed>{t('media.moveFailed', { error: move.error })}</Note>;
}

/** Everything that is heard, apart from a reply. `onReply` is given while one is being read. */
function MusicView({ onReply }: { onReply?: () => void }) {
  const t = useTranslate();
  const downloads = orderDownloads(useMediaDownloads());
  const practicePage = usePracticePage();
  const song = useSong();
  const mood = useMusic((data) => data.mood);
  const now = useMusic(positioned);
  const isIdle = useMusic((data) => !positioned(data));
  const radioOn = useMusic(({ radio }) => radio?.on);
  return (
    <div className="now-tab">
      {downloads.map((download) => (
        <DownloadRow key={`${download.purpose} ${download.id}`} download={download} />
      ))}
      {onReply && !song && (
        <button type="button" className="pill" onClick={() => onReply()}>
          <MessageCircle size="1.1em" aria-hidden /> {t('media.showReply')}
        </button>
      )}
      {practicePage && <PracticeCard id={practicePage.id} />}
      <SongNowPanel back onReply={onReply} />
      {isIdle && radioOn && <RadioOnly />}
      {isIdle && !radioOn && !song && !practicePage && <NothingPlaying />}
      {now && <FullPlayer now={now} />}
      {mood && <MoodChooser mood={mood} />}
      {isIdle && <OutputKey />}
      <MoveNote />
    </div>
  );
}

/** Identifies the reply that is being read aloud; empty when none is. */
const useReadingReplyKey = () =>
  useSpeech(({ now }) => (now?.live && !now.thinking ? `${now.session}|${now.turn?.at ?? now.title}` : ''));

/** What is heard now: the reply that is being read aloud, unless the user asked for the music. */
export function NowTab() {
  const page = useMediaPage();
  const location = useLocation();
  const navigate = useNavigate();
  const replyKey = useReadingReplyKey();
  const musicFor = useStore(page.state, (state) => state.musicFor);
  const openedForSong = parseArrival(location.state).song;

  const showReply = () => {
    page.chooseMusicFor('');
    if (openedForSong) void navigate(location, { replace: true, state: { ...location.state, song: false } });
  };
  if (!replyKey || musicFor === replyKey || openedForSong)
    return <MusicView onReply={replyKey ? showReply : undefined} />;
  return (
    <div className="now-tab">
      <LazyReplyCard onMusic={() => page.chooseMusicFor(replyKey)} />
    </div>
  );
}
