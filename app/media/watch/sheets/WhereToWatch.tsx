/*
 * Covers the ways out of the sheet: the services that offer a title, its trailer, other apps and
 * Trakt, and the progress of a stream in the Stremio app. WhereToWatch and OpenKeys are drawn from
 * the offers and the page they are given, with titleFacts choosing the lines and the trailer.
 * StremioProgress instead listens to native events and shows those that match its id. The stream
 * id ties the two ends together, since OpenKeys passes it along when it opens a page.
 */
import { Clapperboard } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import type { WatchItem } from '~/core/api/media/watch';
import type { WatchOffers, WatchTitlePage } from '~/core/api/media/watchTitles';
import { openLink } from '~/core/native/links';
import { onStremioProgress, type StremioProgressRecord } from '~/core/native/sites/stremioWatch';
import { parseVideoLink, type YoutubeLink } from '~/files/video/videoLinks';
import { LazyMediaViewer } from '~/files/viewer/ViewerHost';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { openWatchPage } from '~/media/practice/page/practicePage';
import { OutsideKey } from '~/media/ui/OutsideKey';
import { useYoutubeEmbed } from '~/media/ui/useYoutubeEmbed';
import { episodeLine, hasIds, mainTitle } from '~/media/watch/watchItems';
import { ProgressBar } from '~/shell/ui/feedback/ProgressBar';
import { Key } from '~/shell/ui/Key';
import { describeStream, offerLines, stremioId, trailerOf } from './titleFacts';

/**
 * Without an address the service is still named, as plain text instead of a key.
 */
function Offer({ name, label, url }: { name: string; label: string; url: string }) {
  const t = useTranslate();
  if (!url) return name;
  return (
    <Key
      look="link"
      title={t('media.watchOpenIn', { name: label || name })}
      data-testid="watch-where-open"
      onClick={() => openLink(url)}
    >
      {name}
    </Key>
  );
}

/** The services that stream, rent or sell a title in the user's region. */
export function WhereToWatch({ offers }: { offers: WatchOffers }) {
  const t = useTranslate();
  // Kinds without offers are dropped here. An empty list therefore covers both a missing `where`
  // and one that holds no offers, and the text for "nowhere" is shown.
  const lines = offerLines(offers);
  return (
    <section className="watch-where" data-testid="watch-sheet-where">
      <h3 className="media-heading">{t('media.watchWhere', { region: offers.region })}</h3>
      {lines.map((line) => (
        <p key={line.label} className="watch-offers">
          {t.rich('common.labelled', {
            label: <span className="status">{t(line.label)}</span>,
            value: line.offers.reduce<ReactNode>((before, offer) => {
              // The list is built by nesting, so that the translation decides how two entries are
              // joined. Three services A, B and C become listed(listed(A, B), C).
              const next = <Offer key={offer.name} {...offer} />;
              // The first offer meets the starting null and stands alone, without a separator.
              return before ? t.rich('common.listed', { before, next }) : next;
            }, null),
          })}
        </p>
      ))}
      {lines.length === 0 && <p className="watch-offers">{t('media.watchNowhere')}</p>}
      {offers.attribution && <p className="watch-credit">{offers.attribution}</p>}
    </section>
  );
}

/**
 * A component of its own because hooks cannot be called conditionally: useYoutubeEmbed runs only
 * while the viewer is mounted, not for each trailer key on screen.
 */
function TrailerViewer(props: { link: YoutubeLink; caption: string; onClose: () => void }) {
  const { link, caption, onClose } = props;
  const { embed } = useYoutubeEmbed(link.id, link.start);
  return <LazyMediaViewer alt={caption} caption={caption} embed={embed} onClose={onClose} />;
}

interface TrailerKeyProps {
  url: string;
  /** It was only found by the title's name, and may be another film's. */
  searched: boolean;
  title: string;
}

/** Plays a YouTube trailer inside the app, and opens any other outside. */
function TrailerKey({ url, searched, title }: TrailerKeyProps) {
  const t = useTranslate();
  const [playing, setPlaying] = useState(false);
  const label = t(searched ? 'media.watchTrailerSearched' : 'media.watchTrailer');
  const link = parseVideoLink(url);
  // An address that cannot be read as a video link also ends up here and opens outside. Below this
  // point the link is known to be a YoutubeLink, as TrailerViewer requires.
  if (link?.site !== 'youtube') {
    return (
      <OutsideKey url={url} testId="watch-trailer">
        {label}
      </OutsideKey>
    );
  }
  return (
    <>
      <Key data-testid="watch-trailer" onClick={() => setPlaying(true)}>
        <Clapperboard size="1em" aria-hidden /> {label}
      </Key>
      {playing && (
        <TrailerViewer link={link} caption={dotted(title, t('media.watchTrailer'))} onClose={() => setPlaying(false)} />
      )}
    </>
  );
}

interface OpenKeysProps {
  item: WatchItem;
  page: WatchTitlePage | undefined;
  offers: WatchOffers | undefined;
  poster: string | undefined;
}

/** The ways to see a title elsewhere: its trailer, other apps, all offers, and Trakt. */
export function OpenKeys({ item, page, offers, poster }: OpenKeysProps) {
  const t = useTranslate();
  const title = mainTitle(item);
  // The page's trailer goes first, then that of the offers, then that of the page's title. Only
  // the first can be marked as searched, and only when its source is a YouTube search.
  const trailer = trailerOf(page, offers);
  // Needs both a link and at least one offer line, so the key is not shown beside the text that
  // says the title is nowhere to be had.
  const allOffers = offers && offerLines(offers).length > 0 && offers.where?.link;
  // Carries the same stremioId that the sheet gives to StremioProgress. A movie with the id 42
  // becomes "watch:movie:42" in both places, so a change to the format must reach both.
  const watched = { id: stremioId(item), title, sub: episodeLine(t, item), poster };
  // Entries of open_in that have a kind get no key here. Nothing from the page is drawn until it
  // has loaded, but the Trakt key depends on the item alone.
  return (
    <>
      {trailer && <TrailerKey {...trailer} title={title} />}
      {page?.open_in
        .filter(({ kind }) => !kind)
        .map((entry) => (
          <Key
            key={entry.id}
            data-testid="watch-open-in"
            data-id={entry.id}
            onClick={() => openWatchPage(entry, watched)}
          >
            {t('media.watchOpenIn', { name: entry.label || entry.id })}
          </Key>
        ))}
      {allOffers && <OutsideKey url={allOffers}>{t('media.watchWhereOpen')}</OutsideKey>}
      {hasIds(item.ids) && item.url && (
        <OutsideKey url={item.url} testId="watch-open-trakt">
          {t('media.watchOpenTrakt')}
        </OutsideKey>
      )}
    </>
  );
}

/** How far the phone's Stremio app has fetched the stream with this id. */
export function StremioProgress({ id }: { id: string }) {
  const t = useTranslate();
  const [record, setRecord] = useState<StremioProgressRecord>();
  // Subscribes once for the life of the component. What onStremioProgress returns is the effect's
  // cleanup, so it has to be the function that ends the subscription.
  useEffect(() => onStremioProgress(setRecord), []);
  // The newest record replaces the one before it, whichever stream it is about. One with another
  // id gives false here, and the row disappears.
  const stream = record?.id === id && describeStream(t, record);
  // Also reached by a stopped stream that has fetched nothing. A waiting or finished stream has
  // text but no percent, hence no bar. A progress of 0.995 shows as 99, and 100 appears only from
  // 0.999.
  if (!stream) return null;
  return (
    <div className="watch-stremio hint" role="status" data-testid="watch-stremio" data-state={record.state}>
      {stream.text}
      {stream.percent !== undefined && <ProgressBar percent={stream.percent} />}
    </div>
  );
}
