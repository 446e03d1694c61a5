/*
 * Shows a sheet about one media item and offers what can be done with it. The given item is first
 * filled from the library's recent lists if it is playing, and the title, actions, votes, facts
 * and links below all work on that filled item. Actions that lead elsewhere go through `leave`,
 * which closes the sheet before it runs them. Downloads and votes stay in the sheet and share one
 * error line.
 */
import { Clapperboard, Disc3, Download, MessageCircle } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { fetchRecentMedia } from '~/core/api/media/mediaLibrary';
import { findCatalogArtist } from '~/core/api/media/musicCatalog';
import { errorText } from '~/core/model/apiError';
import { openExternal } from '~/core/native/links';
import { threadPath } from '~/core/net/links/threadLinks';
import { useKnownSession } from '~/core/sessions/rows/knownSessions';
import { sessionsOfAnyAge } from '~/core/sessions/sessions';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useLoad } from '~/lib/async/useLoad';
import { isLibraryKind } from '~/media/page/tabNames';
import { youtubeIdOf } from '~/media/player/mediaNames';
import { MediaArt } from '~/media/ui/MediaArt';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { Pill } from '~/shell/ui/Pill';
import { PlayIcon } from '~/speech/player/kit/icons';
import { RadioIcon, VersionsIcon } from '~/speech/song/songIcons';
import { AboutFacts, LookUpChips, OutsideMark } from './AboutFacts';
import type { AboutItem } from './aboutItem';
import { sourceOf } from './lookUps';
import { SongVersions, useSongVersions } from './SongVersions';
import { useItemDownload } from './useItemDownload';
import { VoteKeys } from './VoteKeys';
import './aboutSheet.css';

const LazyBrainzSheet = lazyPart(async () => (await import('~/media/sheets/channel/BrainzSheet')).BrainzSheet);

/** The row of an address in the first of the recent lists that has one. */
async function findRecent(uri: string, signal: AbortSignal) {
  // With a video id, two different addresses of the same video match; without one, the addresses
  // must be equal.
  const id = youtubeIdOf(uri);
  let failure: unknown;
  // The lists are asked one after another and the search stops at the first hit, so an address in
  // both the music and the book list counts as music.
  for (const kind of ['music', 'book', 'podcast'] as const) {
    // A list that fails is noted and skipped, so that a later one can still have the row.
    const list = await fetchRecentMedia(signal, kind).catch((error) => {
      failure = error;
    });
    // The catch above swallows an abort as well; this check ends the loop instead of asking for
    // the next list.
    signal.throwIfAborted();
    const row = list?.items.find((item) => (id ? youtubeIdOf(item.uri) === id : item.uri === uri));
    // The row's own kind wins if the library knows it, or else the kind of the list it was found
    // in.
    if (row) return { ...row, kind: isLibraryKind(row.kind) ? row.kind : kind };
  }
  // Thrown only when no list had the row: after a failure, "not found" would be a guess.
  if (failure) throw failure;
  return undefined;
}

/** The player says little about what it plays; the library's row of it tells the rest. */
function useFilledItem(item: AboutItem): AboutItem {
  const { playing, uri = '' } = item;
  // A null key loads nothing, which is the case for an item that is not playing or has no address.
  const row = useLoad(playing && uri ? uri : null, (signal) => findRecent(uri, signal)).data;
  if (!row) return item;
  // Two rules of merging. These facts replace the item's even where the row leaves one undefined,
  // as a spread copies undefined too. The art and the session are taken from the row only where
  // the item has none.
  const { kind, artist, album, song, genre, author, series, narrator, moods, channel } = row;
  const facts = { kind, artist, album, song, genre, author, series, narrator, moods, channel };
  return { ...item, ...facts, art: item.art || row.art, session: item.session || row.session };
}

/** The title of the thread that an item was played from; empty while it is unknown. */
function useThreadTitle({ session = '', thread }: AboutItem): string {
  // The item's own thread title goes first, then that of a session known on the device. If both
  // are missing, the load below asks for the sessions, and the known one can then fill in.
  const onDevice = useKnownSession(session)?.title;
  const title = thread || onDevice || '';
  // That brings it to the device.
  useLoad(session && !title ? session : null, sessionsOfAnyAge);
  return title;
}

interface PartProps {
  item: AboutItem;
  /** Closes the sheet and then runs an action. */
  leave: (action: () => void) => void;
}

/** The title plays the item, or else opens its source. */
function Title({ item, leave }: PartProps) {
  const { title, onPlay } = item;
  const source = sourceOf(item);
  // With nothing to play and no source to open, the title is plain text and not a dead button.
  if (!onPlay && !source) return <h2>{title}</h2>;
  return (
    <h2>
      <button
        type="button"
        data-testid="media-about-title"
        onClick={() => (onPlay ? leave(onPlay) : source && openExternal(source.url))}
      >
        {title}
        {!onPlay && <OutsideMark />}
      </button>
    </h2>
  );
}

/**
 * A key shows only if the item brings its callback. The download differs: `start` decides whether
 * it shows, and it does not close the sheet, so its progress and errors stay visible there.
 */
function Actions({ item, leave, download }: PartProps & { download: ReturnType<typeof useItemDownload> }) {
  const t = useTranslate();
  const { onPlay, onWatch, onRadio, onRemove } = item;
  return (
    <div className="about-actions">
      {onPlay && (
        <Key look="primary" onClick={() => leave(onPlay)}>
          <PlayIcon /> {t('media.aboutPlay')}
        </Key>
      )}
      {download.start && (
        <Key busy={download.asking} data-testid="media-about-download" onClick={download.start}>
          <Download aria-hidden /> {t('media.aboutDownload')}
        </Key>
      )}
      {onWatch && (
        <Key onClick={() => leave(onWatch)}>
          <Clapperboard aria-hidden /> {t('media.aboutWatch')}
        </Key>
      )}
      {onRadio && (
        <Key onClick={() => leave(onRadio)}>
          <RadioIcon /> {t('media.aboutRadio')}
        </Key>
      )}
      {onRemove && (
        <Key look="danger" onClick={() => leave(onRemove)}>
          {t('media.aboutRemove')}
        </Key>
      )}
    </div>
  );
}

/** Leads to the artist's releases, once the catalogue has found the artist. */
function ArtistPageLink({ name }: { name: string }) {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  // The name is the key, so another artist is looked up anew.
  const artist = useLoad(name, (signal) => findCatalogArtist(name, signal)).data?.artist?.id;
  // Nothing shows while the search runs or when it finds no artist, so the link can appear some
  // time after the sheet.
  if (!artist) return null;
  return (
    <>
      <button type="button" className="about-link" data-testid="media-about-artist-page" onClick={() => setOpen(true)}>
        <Disc3 aria-hidden /> {t('media.brainzArtistPage', { name })}
      </button>
      {open && <LazyBrainzSheet open={{ artist }} onClose={() => setOpen(false)} />}
    </>
  );
}

interface AboutSheetProps {
  item: AboutItem;
  /** `acted` is true when the user took an action that leads elsewhere. */
  onClose: (acted: boolean) => void;
}

/** One song, book, episode or practice: its facts, its votes and what can be done with it. */
export function AboutSheet({ item: given, onClose }: AboutSheetProps) {
  const t = useTranslate();
  // This must come first: the thread, download and version hooks below take the filled item, which
  // can gain a session or an artist once the row arrives.
  const item = useFilledItem(given);
  const threadTitle = useThreadTitle(item);
  // Empty means no error. Downloads and votes both write here, so the latest message replaces the
  // one before.
  const [error, setError] = useState('');
  const download = useItemDownload(item, setError);
  const { open: showsVersions, toggle: toggleVersions, versions } = useSongVersions(item);

  // Closes first, so that whatever the action opens does not compete with this sheet. `true` tells
  // the owner that the user went elsewhere.
  const leave = (action: () => void) => {
    onClose(true);
    action();
  };
  // A call without a failure clears the line.
  const showVoteError = (failure?: unknown) =>
    setError(failure ? t('media.failed', { error: errorText(failure) }) : '');

  // Closing the sheet or pressing the last key reports `false`; following the thread's link
  // reports `true`, as it leaves for another page.
  return (
    <Sheet label={t('media.aboutTitle')} className="about-sheet" testId="media-about" onClose={() => onClose(false)}>
      <div className="about-head">
        <MediaArt src={item.art} kind={item.kind} />
        <div>
          <Title item={item} leave={leave} />
          {download.line && <Note testId="media-about-file">{download.line}</Note>}
        </div>
      </div>
      <Actions item={item} leave={leave} download={download} />
      <VoteKeys item={item} onError={showVoteError}>
        <Pill on={showsVersions} onClick={toggleVersions}>
          <VersionsIcon /> {t('media.versions')}
        </Pill>
      </VoteKeys>
      {showsVersions && <SongVersions versions={versions} leave={leave} />}
      {error && <Note failed>{error}</Note>}
      {item.kind === 'music' && item.artist && <ArtistPageLink name={item.artist} />}
      <AboutFacts item={item} />
      {item.session && (
        <Link className="about-link" to={threadPath(item.session)} onClick={() => onClose(true)}>
          <MessageCircle aria-hidden /> {threadTitle || t('media.aThread')}
        </Link>
      )}
      <LookUpChips item={item} />
      <KeyRow>
        <Key onClick={() => onClose(false)}>{t('thread.done')}</Key>
      </KeyRow>
    </Sheet>
  );
}
