import { BookOpen, Clapperboard, Flower2, Music, Podcast, UserRound } from 'lucide-react';
import type { ReactNode } from 'react';
import { useWorkingPicture } from '~/core/files/useWorkingPicture';
import { classNames } from '~/lib/dom/classNames';
import './mediaArt.css';

const faces = {
  music: Music,
  book: BookOpen,
  podcast: Podcast,
  practice: Flower2,
  film: Clapperboard,
  person: UserRound,
};

type ArtKind = keyof typeof faces;

interface MediaArtProps {
  src: string | undefined;
  /** Chooses the icon that stands in for a missing picture. */
  kind?: ArtKind;
  shape?: 'square' | 'poster' | 'wide' | 'round';
  /** Its width comes from `--art-size`, which is a row's thumbnail unless this class sets it. */
  className?: string;
  /** In place of the icon, such as initials. */
  children?: ReactNode;
}

/** A cover, loaded lazily and without a referrer. An icon shows while it is missing, loading or broken. */
export function MediaArt({ src, kind = 'music', shape = 'square', className, children }: MediaArtProps) {
  const picture = useWorkingPicture(src);
  const Face = faces[kind];
  return (
    <span className={classNames('media-art', className)} data-shape={shape} aria-hidden>
      {children || <Face strokeWidth={1.5} />}
      {picture.src && <img {...picture} alt="" loading="lazy" referrerPolicy="no-referrer" />}
    </span>
  );
}
