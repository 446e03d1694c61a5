/*
 * Shows a title's trailer as a key. The address is parsed on each render: a YouTube link gets a
 * key that sets `playing`, which mounts the viewer until its close handler clears it. An address
 * of another site, or one that gives no parsed link, goes to `OutsideKey` instead, under the same
 * label and test id.
 */
import { Clapperboard } from 'lucide-react';
import { useState } from 'react';
import { parseVideoLink, youtubeEmbedUrl, youtubeWatchUrl } from '~/files/video/videoLinks';
import { LazyMediaViewer } from '~/files/viewer/LazyMediaViewer';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { OutsideKey } from '~/media/ui/OutsideKey';
import { Key } from '~/shell/ui/Key';

interface TrailerKeyProps {
  url: string;
  /** It was only found by the title's name, and may be another film's. */
  searched: boolean;
  title: string;
}

/** Plays a YouTube trailer inside the app, and opens any other outside. */
export function TrailerKey({ url, searched, title }: TrailerKeyProps) {
  const t = useTranslate();
  const [playing, setPlaying] = useState(false);
  const label = t(searched ? 'media.watchTrailerSearched' : 'media.watchTrailer');
  const link = parseVideoLink(url);
  if (link?.site !== 'youtube') {
    return (
      <OutsideKey url={url} testId="watch-trailer">
        {label}
      </OutsideKey>
    );
  }
  // The caption uses the plain trailer words even when `searched` is true, so the doubt about the
  // film is told on the key and not in the viewer.
  const caption = dotted(title, t('media.watchTrailer'));
  const open = { label: t('composer.openInYouTube'), url: youtubeWatchUrl(link.id, link.start) };
  return (
    <>
      <Key data-testid="watch-trailer" onClick={() => setPlaying(true)}>
        <Clapperboard size="1em" aria-hidden /> {label}
      </Key>
      {playing && (
        <LazyMediaViewer
          alt={caption}
          caption={caption}
          embed={{ src: youtubeEmbedUrl(link.id, link.start), open }}
          onClose={() => setPlaying(false)}
        />
      )}
    </>
  );
}
