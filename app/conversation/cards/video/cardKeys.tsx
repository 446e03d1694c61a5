import { ExternalLink } from 'lucide-react';
import type { ReactNode } from 'react';
import { openExternal } from '~/core/native/links';
import { PlayMark } from '~/files/video/PlayMark';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { Key } from '~/shell/ui/Key';

interface PlayKeyProps {
  /** What a screen reader calls the video. */
  name: string;
  title: string;
  site: string;
  poster: ReactNode;
  onClick: () => void;
  /** The words of `children`, which the label would hide from a screen reader. */
  note: string | undefined;
  /** A note under the title. */
  children: ReactNode;
}

/** The upper part of a video card: poster, title and site. */
export function PlayKey({ name, title, site, poster, onClick, note, children }: PlayKeyProps) {
  const t = useTranslate();
  return (
    <button
      type="button"
      className="video-link-play"
      data-testid="video-link-play"
      aria-label={dotted(t('composer.playVideo', { name }), title !== name && title, site, note)}
      onClick={onClick}
    >
      <span className="video-link-poster" aria-hidden="true">
        {poster}
        <PlayMark />
      </span>
      <span className="video-link-words">
        <span className="video-link-title" data-testid="video-link-title">
          {title}
        </span>{' '}
        <small>{site}</small>
      </span>{' '}
      {children}
    </button>
  );
}

/** Opens the video in its site's own app or page. */
export const OpenKey = ({ label, url }: { label: string; url: string }) => (
  <Key look="quiet" className="video-link-open" data-testid="video-link-open" onClick={() => openExternal(url)}>
    <ExternalLink aria-hidden size="1em" />
    {label}
  </Key>
);
