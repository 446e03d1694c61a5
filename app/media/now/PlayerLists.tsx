/*
 * Builds the lower half of the full player: chips for the output and for other screens, the tracks
 * of a mix, sound levels, and tabs for what comes next and what was played lately. The main
 * component holds the picked tab and passes it to the tabs, while the queue count decides whether
 * there is a queue tab and whether the recent list needs its own heading. The recent list guesses
 * its first kind from what plays now until the user picks one. The output key and the queue are
 * exported because they also make sense when nothing is playing.
 */
import { ChevronDown, Volume2 } from 'lucide-react';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { MusicState, NowPlaying } from '~/core/api/media/music';
import { useFeature } from '~/core/net/features/featureHooks';
import { formatPlayTime } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { scrollMotion } from '~/lib/dom/layout';
import { guessKind, isSurelyMusic, useRecentMedia } from '~/media/library/useRecentMedia';
import { useMediaPage } from '~/media/page/mediaContext';
import { kindLabels } from '~/media/page/tabNames';
import { MoveNote } from '~/media/player/MoveNote';
import { useMusic, usePlayer, usePlayerBusy, usePosition, useUnderWay } from '~/media/player/MusicPlayer';
import { chapterIndex, outputLabel } from '~/media/player/playback';
import { ToggleStrip } from '~/media/ui/choices';
import { MediaRow, RowSection, TrackNumber } from '~/media/ui/lists/MediaRow';
import { focusOn } from '~/shell/focus/focusOn';
import { PlaylistIcon } from '~/speech/player/kit/icons';
import { type PlayerList, PlayerListTabs } from '~/speech/sheet/lists/PlayerListParts';
import { RecentReplies } from '~/speech/sheet/lists/RecentReplies';
import { RadioUpNext, radioCount, UpNextList } from '~/speech/sheet/lists/UpNextLists';
import { PlayerLevels, SingSettings } from '~/speech/song/levels/PlayerLevels';
import { MusicAroundList } from '~/speech/song/log/MusicLogList';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { ShowFromSheet } from './ShowFromSheet';
import { ShowOnSheet } from './ShowOnSheet';

const LazyLibraryList = lazyPart(async () => (await import('~/media/library/LibraryList')).LibraryList);

/**
 * Says where music plays or moves to, and opens the chooser if there is a choice. `short` shows the output's name alone.
 */
export function OutputKey({ short }: { short?: boolean }) {
  // The move note stands beside the button and not within it, and is drawn only in the branch that
  // has an output.
  const t = useTranslate();
  const page = useMediaPage();
  const output = useMusic((data) => data.where);
  const where = outputLabel(output);
  // An output named "Kitchen" goes into the full sentence used as the label; with `short` the
  // visible text is just "Kitchen". Without a name both fall back to texts for the default output.
  const label = where ? t('media.playsOn', { where }) : t('media.playsOnDefault');
  const face = (
    <>
      <Volume2 size="1.1em" aria-hidden /> {short ? where || t('media.whereDefault') : label}
    </>
  );
  if (!output) return <span className="output-text">{face}</span>;
  return (
    <>
      <button
        type="button"
        className="pill"
        aria-label={label}
        onClick={() => page.openSheet({ name: 'output', output })}
      >
        {face}
        <ChevronDown size="1em" aria-hidden />
      </button>
      <MoveNote />
    </>
  );
}

/**
 * A radio that is present but off counts as none, so the count and the list below agree on when
 * there is a radio queue.
 */
const useRunningRadio = () => useMusic(({ radio }) => (radio?.on ? radio : undefined));

/** How many songs and replies wait; undefined when there is no queue to show. */
function useQueueCount(): number | undefined {
  // A running radio gives a number even when nothing waits, so its queue still shows. Three songs
  // and two replies make 5; without a radio two replies make 2, and zero replies become undefined.
  const radio = useRunningRadio();
  const replies = useSpeech(({ now }) => now?.up_next.length ?? 0);
  return radio ? radioCount(radio) + replies : replies || undefined;
}

/** What the radio plays next, and the replies that wait to be read. */
export function NowQueue() {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  // The player being busy holds back each entry, while a "radio" command under way holds back only
  // the entry whose `play` value it carries.
  const isUnderWay = useUnderWay();
  const radio = useRunningRadio();
  return (
    <div className="now-queue" data-testid="now-queue">
      {radio && (
        <RadioUpNext
          radio={radio}
          label={t('media.radio')}
          waits={(play) => busy || isUnderWay('radio', { play })}
          onPlay={(play) => player.act('radio', { play })}
        />
      )}
      <UpNextList label={t('media.kindChats')} />
    </div>
  );
}

type Chapters = MusicState['chapters'];

/**
 * Rows are keyed by start and title together, since titles may repeat within a mix. The position
 * in the list gives the shown number, counted from 1, and the mark for the current track, counted
 * from 0.
 */
function TrackList({ chapters, current }: { chapters: Chapters; current: number }) {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  return (
    <RowSection heading={t('media.tracks')} count={chapters.length} testId="now-tracks">
      {chapters.map(({ title, start_ms }, index) => (
        <MediaRow
          key={`${start_ms} ${title}`}
          art={<TrackNumber n={index + 1} />}
          title={title || '—'}
          titleKey={{
            'aria-label': t('media.trackLabel', { n: index + 1, title }),
            waits: busy,
            // Starts are in milliseconds and the command takes whole seconds, so 125000 becomes
            // 125, and 125600 is rounded to 126.
            onClick: () => player.act('seek', { to: Math.round(start_ms / 1_000) }),
          }}
          badge={formatPlayTime(start_ms)}
          on={index === current}
        />
      ))}
    </RowSection>
  );
}

/** The tracks of a mix. The list is rendered again only when another track becomes the current one. */
function MixTracks({ chapters }: { chapters: Chapters }) {
  // The position is read here and reduced to an index before it goes down, so the rows depend on
  // the track and not on the moment within it.
  const current = chapterIndex(chapters, usePosition());
  return <TrackList chapters={chapters} current={current} />;
}

/**
 * The order here is the order of the choices on the strip. The type below is derived from it, so a
 * new kind also needs a label, or the label lookup no longer type-checks.
 */
const recentKinds = ['music', 'podcast', 'book', 'chats', 'bed', 'sing_out'] as const;
type RecentKind = (typeof recentKinds)[number];

const recentLabels = { ...kindLabels, bed: 'media.kindBacking', sing_out: 'media.kindOutros' } as const;

/**
 * Replies and the music around them have lists of their own; the remaining kinds, music, podcast
 * and book, go to the library list along with what is playing.
 */
function RecentList({ kind, now }: { kind: RecentKind; now: NowPlaying }) {
  if (kind === 'chats') return <RecentReplies head={false} />;
  if (kind === 'bed' || kind === 'sing_out') return <MusicAroundList kind={kind} />;
  return <LazyLibraryList kind={kind} player={now} />;
}

/** What was played lately, at first of the kind that plays now. */
function RecentSection({ now, head }: { now: NowPlaying; head: boolean }) {
  const t = useTranslate();
  // Undefined means that the user has not picked yet. Once set, the pick stands even when
  // something else starts to play.
  const [picked, setPicked] = useState<RecentKind>();
  // Both features are looked up for the server that the speech store gives here, which need not be
  // the one that plays the music.
  const speaks = useSpeech(replyServer);
  const hasReplies = useFeature('speech_recent', speaks);
  const hasMusicLog = useFeature('speech_music_log', speaks);
  // The lookups below matter only while the kind is open: after a pick, or when the item is surely
  // music, they get undefined for a kind. The condition sits in the argument because hooks can't
  // be called conditionally.
  const guesses = !picked && !isSurelyMusic(now);
  const books = useRecentMedia(guesses ? 'book' : undefined, 'recent', now.uri || now.path);
  const podcasts = useRecentMedia(guesses ? 'podcast' : undefined, 'recent', now.uri || now.path);
  const kind = picked ?? guessKind(now, books.items, podcasts.items);
  // No kind means no section at all, not even a heading. The return comes after the last hook, so
  // the order of hooks stays the same.
  if (!kind) return null;

  // Only kinds that hang on a feature are named; the others are missing here and pass the filter
  // through `?? true`. With hasMusicLog false, both "bed" and "sing_out" drop out of the strip.
  const offered: Partial<Record<RecentKind, boolean>> = { chats: hasReplies, bed: hasMusicLog, sing_out: hasMusicLog };
  const choices = recentKinds
    .filter((value) => offered[value] ?? true)
    .map((value) => ({ value, label: t(recentLabels[value]) }));
  return (
    <section className="now-recent" aria-label={t('media.recent')} data-testid="now-recent" data-kind={kind}>
      {head && <h3 className="media-heading">{t('media.recent')}</h3>}
      <ToggleStrip
        label={t('media.recent')}
        value={kind}
        choices={choices}
        onChoose={setPicked}
        testId="now-recent-kinds"
      />
      <RecentList key={kind} kind={kind} now={now} />
    </section>
  );
}

/** The chips under the keys, and the lists that follow them. */
export function PlayerLists({ now }: { now: NowPlaying }) {
  const t = useTranslate();
  const chapters = useMusic((data) => data.chapters) ?? [];
  const queued = useQueueCount();
  const [picked, setPicked] = useState<PlayerList>();
  const lists = useRef<HTMLDivElement>(null);
  // Brings the recent list into view from its chip, even if another tab is picked.
  const showRecent = () => {
    // React would otherwise batch the change, and the focus and scroll below would act on the page
    // as it was before the tab switched.
    flushSync(() => setPicked('recent'));
    if (!lists.current) return;
    focusOn(lists.current);
    lists.current.scrollIntoView({ behavior: scrollMotion(), block: 'start' });
  };
  // Tracks appear from two chapters on. With no queue the `next` slot is false and the recent
  // section shows its own heading; a count of 0, from a running radio with nothing waiting, still
  // keeps the queue.
  return (
    <>
      <div className="now-chips">
        <OutputKey short />
        <ShowOnSheet />
        <ShowFromSheet />
        <button type="button" className="pill" data-testid="now-recent-pill" onClick={showRecent}>
          <PlaylistIcon /> {t('media.recent')}
        </button>
      </div>
      {chapters.length > 1 && <MixTracks chapters={chapters} />}
      {now.backend === 'phone' && (
        <div>
          <PlayerLevels balance />
          <SingSettings />
        </div>
      )}
      <div ref={lists} className="now-lists" data-picked={picked}>
        <PlayerListTabs
          picked={picked}
          onPick={setPicked}
          count={queued}
          next={queued !== undefined && <NowQueue />}
          recent={<RecentSection now={now} head={queued === undefined} />}
        />
      </div>
    </>
  );
}
