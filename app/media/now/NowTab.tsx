/*
 * Decides what the page of current sound shows: a card for the reply being read aloud, or the
 * music view with downloads, practice, song, player and moods. The choice rests on a key for the
 * reply, on the key for which the user last asked for music, and on whether the page was opened
 * for a song. The music view then picks between the full player, a running radio and an empty
 * state, according to the music state. Callbacks lead from either view to the other, and the way
 * back to the reply exists only while one is being read.
 */
import { MessageCircle, Sparkles } from 'lucide-react';
import { useLocation, useNavigate } from 'react-router';
import type { MusicState } from '~/core/api/media/music';
import { soon } from '~/core/api/media/transport';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useAction } from '~/lib/async/useAction';
import type { Id } from '~/lib/data/fields';
import { useStore } from '~/lib/store';
import { parseArrival } from '~/media/page/MediaPageModel';
import { useMediaPage, usePracticeCatalog } from '~/media/page/mediaContext';
import { DownloadRow } from '~/media/player/DownloadRow';
import { useMediaDownloads, useMusic, usePlayer, usePlayerBusy } from '~/media/player/MusicPlayer';
import { isRadioAvailable, orderDownloads, positioned } from '~/media/player/playback';
import { usePracticePage } from '~/media/practice/page/practicePage';
import { isVideoSiteItem } from '~/media/practice/practiceItems';
import { RadioPills } from '~/media/ui/choices';
import { MediaArt } from '~/media/ui/MediaArt';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Button } from '~/shell/ui/Button';
import { Equaliser } from '~/speech/player/kit/PlayerKey';
import { SongNowPanel } from '~/speech/song/bar/SongNowPanel';
import { RadioIcon } from '~/speech/song/songIcons';
import { useSong } from '~/speech/song/useSong';
import { useSpeech } from '~/speech/store/useSpeech';
import { FullPlayer } from './FullPlayer';
import { NowQueue, OutputKey } from './PlayerLists';
import './nowTab.css';

/**
 * The dynamic import yields the whole module, so the callback picks the one named export that is
 * the component. The card's code is asked for through this callback and not by a static import
 * here.
 */
const LazyReplyCard = lazyPart(async () => (await import('./ReplyCard')).ReplyCard);
const LazyPracticeNowCard = lazyPart(
  async () => (await import('~/media/practice/page/PracticeNowCard')).PracticeNowCard,
);

/** The moods of the backing music, with a line about the chosen one. A choice shows while it is on its way. */
function MoodChooser({ mood }: { mood: NonNullable<MusicState['mood']> }) {
  const t = useTranslate();
  const player = usePlayer();
  // The action is keyed by the mood's id, so `running` tells which mood is on its way and not just
  // that something is.
  const { running, busy, run } = useAction();
  // This return has to stay below the hooks, since React needs them called in the same order on
  // each render.
  if (!mood.moods.length) return null;
  // A mood on its way wins over the one in the music state. If the state says "calm" and the user
  // picks "jazz", "jazz" shows as chosen during the action, and afterwards the state decides
  // again. An empty id becomes undefined, so no pill is marked.
  const chosen = running ?? (mood.id || undefined);
  // Choosing the mood that already shows does nothing, and that includes one still on its way, so
  // a repeated press sends no second command.
  const choose = (id: string) => {
    if (id !== chosen)
      void run(id, () => player.attempt(() => soon('/music', player.send('mood', { mood: id })), t('media.mood')));
  };
  // A mood without a label shows its id, so no pill is blank.
  const choices = mood.moods.map(({ id, label, blurb }) => ({ value: id, label: label || id, tooltip: blurb }));
  const blurb = mood.moods.find(({ id }) => id === chosen)?.blurb;
  return (
    <div className="mood-chooser">
      <RadioPills
        label={t('media.mood')}
        value={chosen}
        choices={choices}
        busy={busy}
        testId="music-mood"
        onChoose={choose}
      />
      {blurb && <p className="hint">{blurb}</p>}
    </div>
  );
}

/** The radio runs, but its player can't be read. */
function RadioOnly() {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  // Only the title is selected, because it is all this view needs of the radio. Without a current
  // song the heading is left out.
  const title = useMusic(({ radio }) => radio?.current?.title);
  return (
    <>
      <section className="now-idle" aria-label={t('media.title')}>
        <BackButton />
        <MediaArt src={undefined} />
        <p className="now-kicker">
          <Equaliser on /> {t('media.radioOn')}
        </p>
        {title && <h2>{title}</h2>}
        <p className="hint">{t('media.radioUnread')}</p>
        <Button
          className="pill on"
          aria-label={t('media.radioStop')}
          aria-pressed
          waits={busy}
          onClick={() => player.act('radio', { off: true })}
        >
          <RadioIcon /> {t('media.radioOn')}
        </Button>
      </section>
      <NowQueue />
    </>
  );
}

function NothingPlaying() {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  // Without an available radio the view is just the text, as the key would have nothing to start.
  const hasRadio = useMusic(isRadioAvailable);
  return (
    <section className="now-idle">
      <BackButton />
      <MediaArt src={undefined} />
      <h2>{t('media.nothing')}</h2>
      <p className="hint">{t('media.nothingHint')}</p>
      {hasRadio && (
        <Button
          className="pill on"
          aria-label={t('media.djStart')}
          waits={busy}
          onClick={() => player.act('radio', { dj: true })}
        >
          <Sparkles size="1.1em" aria-hidden /> {t('media.dj')}
        </Button>
      )}
    </section>
  );
}

/**
 * Shows the practice card, and gives it a way to the item's details only if the catalogue has the
 * item as a video site entry.
 */
function PracticeCard({ id }: { id: Id }) {
  const player = usePlayer();
  const page = useMediaPage();
  // While the catalogue has no list this is undefined, which counts as not listed, so the card
  // then comes without onAbout.
  const isListed = usePracticeCatalog().list?.items.some((item) => item.id === id && isVideoSiteItem(item));
  return (
    <LazyPracticeNowCard onError={player.fail} onAbout={isListed ? () => page.openPracticeAbout(id) : undefined} />
  );
}

/** Everything that is heard, apart from a reply. `onReply` is given while one is being read. */
function MusicView({ onReply }: { onReply?: () => void }) {
  const t = useTranslate();
  const downloads = orderDownloads(useMediaDownloads());
  const practicePage = usePracticePage();
  const song = useSong();
  const mood = useMusic((data) => data.mood);
  // When this has a value the full player shows. The idle views depend on isIdle instead: a
  // running radio gets its own view, and the empty state also needs that no song and no practice
  // page is there.
  const now = useMusic(positioned);
  const isIdle = useMusic((data) => !positioned(data));
  const radioOn = useMusic(({ radio }) => radio?.on);
  // While a song is there its panel receives onReply instead, so the way back to the reply is not
  // offered twice.
  const offersReply = onReply && !song;
  // Lists what stands above the player, in the order in which it is drawn, so the joined string
  // changes whenever a part comes, goes or moves. Downloads a and b with nothing else give
  // "a,b,,,false"; once a reply is offered it is "a,b,true,,false". A new part in the block below
  // needs an entry here too.
  const abovePlayer = [...downloads.map(({ id }) => id), offersReply, practicePage?.id, Boolean(song)];
  return (
    <div className="now-tab">
      <SortedKeys order={abovePlayer.join()}>
        {downloads.map((download) => (
          <DownloadRow key={`${download.purpose} ${download.id}`} download={download} />
        ))}
        {offersReply && (
          <button type="button" className="pill" onClick={() => onReply()}>
            <MessageCircle size="1.1em" aria-hidden /> {t('media.showReply')}
          </button>
        )}
        {practicePage && <PracticeCard id={practicePage.id} />}
        <SongNowPanel back onReply={onReply} />
      </SortedKeys>
      {isIdle && radioOn && <RadioOnly />}
      {isIdle && !radioOn && !song && !practicePage && <NothingPlaying />}
      {now && <FullPlayer now={now} />}
      {mood && <MoodChooser mood={mood} />}
      {isIdle && <OutputKey />}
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
  // Built from the session and the turn's time, or the title if there is no turn time, so two
  // replies in one session get different keys. A reply that is still thinking has none yet.
  const replyKey = useReadingReplyKey();
  const musicFor = useStore(page.state, (state) => state.musicFor);
  const openedForSong = parseArrival(location.state).song;

  // Two things can hold the music in front, the user's choice and the arrival for a song, so both
  // are undone. The navigation replaces the history entry, so going back does not return to the
  // song state, and the spread keeps the other fields of the location's state.
  const showReply = () => {
    page.chooseMusicFor('');
    if (openedForSong) void navigate(location, { replace: true, state: { ...location.state, song: false } });
  };
  // The choice of music holds for one reply only. If it was made for "s1|5" and the next reply has
  // the key "s1|6", the two no longer match and the reply card shows again, unless the page was
  // opened for a song. With no reply being read, music always shows.
  const showsMusic = !replyKey || musicFor === replyKey || openedForSong;
  return (
    <SortedKeys order={showsMusic ? 'music' : 'reply'}>
      {showsMusic ? (
        <MusicView onReply={replyKey ? showReply : undefined} />
      ) : (
        <div className="now-tab">
          <LazyReplyCard onMusic={() => page.chooseMusicFor(replyKey)} />
        </div>
      )}
    </SortedKeys>
  );
}
