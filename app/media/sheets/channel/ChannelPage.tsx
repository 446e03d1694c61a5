/*
 * Shows an artist's channel in a sheet and lets the user walk on to similar artists. The page
 * keeps a stack of the names walked to, and loads the last of them, or the channel it was opened
 * for when the stack is empty. Two sources fill the sheet: the channel's answer gives the profile,
 * the played songs and the uploads, while the catalogue is asked by name, first for the artist and
 * then for popular songs and albums. Rows from both send through one shared play object, so a
 * single note reports the outcome.
 */
import { useState } from 'react';
import {
  fetchArtistPopular,
  fetchMusicChannel,
  findCatalogArtist,
  type MusicChannel,
} from '~/core/api/media/musicCatalog';
import { usePageNow } from '~/core/net/pageServer';
import { formatAgo } from '~/i18n/formatAgo';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { ChannelRef } from '~/media/player/mediaNames';
import { MediaRow, RowSection } from '~/media/ui/lists/MediaRow';
import { MediaArt } from '~/media/ui/MediaArt';
import { ProfileCard } from '~/media/ui/ProfileCard';
import { noteKeysMoved } from '~/shell/gestures/movedKeys';
import { Sheet, SheetHead } from '~/shell/overlay/Sheet';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { BrainzSheet, type BrainzTarget } from './BrainzSheet';
import { AlbumRow, TrackRow } from './catalogRows';
import { catalogName } from './catalogTexts';
import { type CatalogPlay, useCatalogPlay } from './useCatalogPlay';

/**
 * In characters. An empty or one-letter name gives the catalogue lookup null as its key instead of
 * the name.
 */
const shortestName = 2;

interface SectionsProps {
  play: CatalogPlay;
}

/** What the catalogue knows of an artist; nothing when it does not know the name, or fails. */
function CatalogSections({ name, play, onArtist }: SectionsProps & { name: string; onArtist: (name: string) => void }) {
  const t = useTranslate();
  // The page keys its sheet by the target's name, so moving to an artist of another name mounts
  // this afresh and an opened album does not carry over.
  const [opened, setOpened] = useState<BrainzTarget>();
  // What the channel has itself, below, may be there already.
  const found = useLoad(name.length >= shortestName ? name : null, (signal) =>
    findCatalogArtist(name, signal).finally(noteKeysMoved),
  );
  // Empty while the lookup runs, when it fails and when no artist matches; the component then
  // draws nothing.
  const artist = found.data?.artist?.id ?? '';
  // This second load depends on the first, since it needs the id found there; until then its key
  // is null. The finally runs noteKeysMoved after a failure too.
  const popular = useLoad(artist || null, (signal) => fetchArtistPopular(artist, signal).finally(noteKeysMoved)).data;
  if (!artist) return null;

  // The defaults let the sections render before the popular answer arrives or when it fails. The
  // discography key needs only the artist's id, so it works in that state as well.
  const { tracks = [], albums = [], live = [], similar = [] } = popular ?? {};
  const albumRows = (list: typeof albums) =>
    list.map((album) => <AlbumRow key={album.id} album={album} onOpen={setOpened} />);
  return (
    <>
      <RowSection heading={t('media.channelPopular')}>
        {tracks.map((track) => (
          <TrackRow
            key={`${track.title} ${track.album}`}
            track={track}
            artist={name}
            art={<MediaArt src={track.art} />}
            sub={track.album}
            play={play}
          />
        ))}
      </RowSection>
      <RowSection heading={t('media.channelAlbums')}>{albumRows(albums)}</RowSection>
      <RowSection heading={t('media.channelLive')}>{albumRows(live)}</RowSection>
      <RowSection heading={t('media.channelSimilar')}>
        {similar.map((other) => (
          <MediaRow
            key={other.id}
            art={<MediaArt src={undefined} kind="person" shape="round" />}
            title={other.name}
            titleKey={{
              'aria-label': t('media.channelOpenArtist', { name: other.name }),
              // Hands over the name and not the catalogue id, because the page loads a similar
              // artist's channel by name.
              onClick: () => onArtist(other.name),
            }}
            sub={other.disambiguation}
          />
        ))}
      </RowSection>
      <p className="hint catalog-credit">
        {tracks.length + albums.length > 0 && <span>{t('media.channelPopularFrom')}</span>}
        <Key look="link" onClick={() => setOpened({ artist })}>
          {t('media.channelDiscography')}
        </Key>
      </p>
      {opened && <BrainzSheet open={opened} onClose={() => setOpened(undefined)} />}
    </>
  );
}

function ChannelSections({ channel: { played, uploads }, play }: SectionsProps & { channel: MusicChannel }) {
  const t = useTranslate();
  const now = usePageNow(60);
  // The time comes as its own argument because the two lists keep it in different fields: played
  // songs in at, uploads in published. A missing or zero time gives no badge.
  const rowOf = (
    { id, uri, title: given, art, artist, mix }: MusicChannel['played'][number],
    at: number | undefined,
  ) => {
    // An empty title falls back to the uri, so the row and the note about playing it have
    // something to show.
    const title = given || uri;
    return (
      <MediaRow
        key={id}
        art={<MediaArt src={art} />}
        title={title}
        titleKey={{
          waits: play.isSending('play', { uri }),
          // The fields must equal those given to isSending above: both are turned into the queue's
          // name for the request, and a difference would leave the row not showing that it waits.
          onClick: () => play.send('play', { uri }, title, 'media.channelPlaying'),
        }}
        sub={mix ? t('media.groupMixes') : artist}
        badge={at ? formatAgo(t, now - at) : undefined}
      />
    );
  };
  return (
    <>
      <RowSection heading={t('media.channelPlayed')} empty={t('media.channelNonePlayed')}>
        {played.map((song) => rowOf(song, song.at))}
      </RowSection>
      <RowSection heading={t('media.channelUploads')}>{uploads.map((song) => rowOf(song, song.published))}</RowSection>
    </>
  );
}

/** An artist's channel: what the user played from it, its uploads, and the artist's popular songs and albums. */
export function ChannelPage({ who, onClose }: { who: ChannelRef; onClose: () => void }) {
  const t = useTranslate();
  const play = useCatalogPlay();
  // Names of the similar artists opened in turn, the newest last. Opening B and then C gives [B,
  // C] and shows C; going back leaves [B], and once more leaves the empty list, which shows who
  // again.
  const [similarNames, setSimilarNames] = useState<string[]>([]);
  const similarName = similarNames.at(-1);
  // A similar artist is known by name alone, so url and vid are undefined for it.
  const target = similarName === undefined ? who : { name: similarName };
  const load = useLoad([target.name, target.url, target.vid], (signal) => fetchMusicChannel(target, signal));

  const channel = load.data?.channel;
  const details = channel?.details;
  // Falls back to the target's name, so the title and the card have a name while the channel still
  // loads. The catalogue lookup likewise starts from the target's name, and gets a new key if the
  // channel turns out to be called something else.
  const name = channel?.name || details?.name || target.name;
  const title = t('media.channelTitle', { name });
  const url = channel?.youtube || target.url;
  // Undefined on the first page, where the card's back key closes the sheet instead.
  const back = similarNames.length > 0 ? () => setSimilarNames(similarNames.slice(0, -1)) : undefined;

  return (
    // Keyed, so that another artist's page starts at its top.
    <Sheet
      key={target.name}
      label={title}
      className="catalog-sheet"
      testId="channel-page"
      onBack={back}
      headless
      onClose={onClose}
    >
      <SheetHead title={title} onClose={onClose} />
      {details?.banner && <MediaArt src={details.banner} className="channel-banner" />}
      <ProfileCard
        name={name}
        photo={details?.photo}
        photoLarge={details?.photo_large}
        region={details?.country}
        facts={details && [details.subscribers, details.videos].filter(Boolean)}
        description={details?.description}
        links={url ? [{ label: t('media.channelYouTube'), url }] : []}
        mine={channel && t('media.channelPlayedN', { n: channel.played.length })}
        backLabel={t('media.channelBack')}
        onBack={back ?? onClose}
      />
      <CatalogSections
        name={catalogName(channel?.name || target.name)}
        play={play}
        onArtist={(next) => setSimilarNames([...similarNames, next])}
      />
      <LoadState of={load} errorText={(error) => t('media.failed', { error })} />
      {channel && <ChannelSections channel={channel} play={play} />}
      <ActionNote of={play.outcome} />
      <KeyRow>
        <Key onClick={() => onClose()}>{t('thread.done')}</Key>
      </KeyRow>
    </Sheet>
  );
}
