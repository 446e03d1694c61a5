/*
 * Draws the head of a profile page, together with the photo, its enlarged view and the folding
 * description. The card itself only lays out its props and skips the parts without content. The
 * photo holds whether it is enlarged and falls back to an initial without a working picture; the
 * viewer it opens starts with the small picture and swaps in the large one once that has loaded.
 * As a ref callback, revealOpened receives the card's element when it mounts.
 */
import { ArrowLeft } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { useWorkingPicture } from '~/core/files/useWorkingPicture';
import { LazyMediaViewer } from '~/files/viewer/ViewerHost';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { revealOpened } from '~/lib/dom/layout';
import { Key } from '~/shell/ui/Key';
import { MediaArt } from './MediaArt';
import { OutsideKey } from './OutsideKey';
import './profileCard.css';

/** The letter that stands in for a missing photo. */
export const initialOf = (name: string) => [...name.trim()][0]?.toUpperCase() ?? '';

interface PhotoProps {
  name: string;
  /**
   * Required here, since the viewer is opened only with a picture to show; ProfilePhoto makes it
   * optional for its own callers.
   */
  photo: string;
  large?: string;
}

/** Shows the small photo at once, and the large one when it has loaded. */
function PhotoViewer({ name, photo, large, onClose }: PhotoProps & { onClose: () => void }) {
  const t = useTranslate();
  // Undefined until the large picture has loaded, and for good if that fails, which leaves the
  // small one on show.
  const [loaded, setLoaded] = useState<string>();
  useEffect(() => {
    // Without a large picture, or with the same address twice, there is nothing better to fetch.
    if (!large || large === photo) return;
    // Loads the picture off the page, so the viewer changes over only when it is ready.
    const image = new Image();
    image.referrerPolicy = 'no-referrer';
    // Set before src, because setting src starts the load.
    image.onload = () => setLoaded(large);
    image.src = large;
    return () => {
      // After closing, or when the pictures change, a late load must no longer set the state.
      image.onload = null;
    };
  }, [photo, large]);
  return <LazyMediaViewer src={loaded ?? photo} alt={t('people.photoOf', { name })} caption={name} onClose={onClose} />;
}

/** A profile's photo, which enlarges when pressed; the name's initial if it is missing or broken. */
function ProfilePhoto({ name, photo, large }: Omit<PhotoProps, 'photo'> & { photo?: string }) {
  const t = useTranslate();
  // An image's error event does not bubble, so the button below catches it in the capture phase,
  // on its way down to the image inside MediaArt.
  const { src: shown, onError } = useWorkingPicture(photo);
  const [enlarged, setEnlarged] = useState(false);
  const art = (
    <MediaArt src={shown} kind="person" shape="round">
      {initialOf(name)}
    </MediaArt>
  );
  // With no picture there is nothing to enlarge, so the initial is drawn without a button. This
  // also takes away an open viewer if the picture stops being usable.
  if (!shown) return art;
  return (
    <>
      <button
        type="button"
        className="profile-photo"
        aria-label={t('people.enlarge', { name })}
        data-testid="media-profile-photo"
        onErrorCapture={onError}
        onClick={() => setEnlarged(true)}
      >
        {art}
      </button>
      {enlarged && <PhotoViewer name={name} photo={shown} large={large} onClose={() => setEnlarged(false)} />}
    </>
  );
}

/**
 * The limit itself still counts as short, so the key to unfold appears from 241 on.
 */
const foldAbove = 240;

function Description({ text }: { text: string }) {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  // A short text gets neither the folded class nor the key.
  const isLong = text.length > foldAbove;
  return (
    <div>
      <p className={classNames('profile-about', isLong && !open && 'folded')}>{text}</p>
      {isLong && (
        <Key look="link" aria-expanded={open} onClick={() => setOpen(!open)}>
          {t(open ? 'media.profileLess' : 'media.profileMore')}
        </Key>
      )}
    </div>
  );
}

interface ProfileCardProps {
  name: string;
  photo?: string;
  photoLarge?: string;
  region?: string;
  facts?: readonly string[];
  description?: string;
  /**
   * React keys come from the urls, so the same url must not appear twice.
   */
  links?: readonly { label: string; url: string }[];
  /** A line about the user's own plays. */
  mine?: string;
  /**
   * Keyed by their own text, so they must differ from each other.
   */
  chips?: readonly string[];
  /** A key of the page's own, shown before the links. */
  action?: ReactNode;
  backLabel: string;
  /**
   * Called without the click event, so a caller's function gets no argument.
   */
  onBack: () => void;
}

/** The head of the page of a person, a channel or a group such as a genre. */
export function ProfileCard(props: ProfileCardProps) {
  // Missing lists become empty ones, so their lengths can be read without a check.
  const { name, photo, photoLarge, region, facts = [], description, links = [], mine, chips = [] } = props;
  return (
    <div ref={revealOpened} className="media-profile">
      <Key look="quiet" className="profile-back" onClick={() => props.onBack()}>
        <ArrowLeft size="1.1em" aria-hidden /> {props.backLabel}
      </Key>
      <div className="profile-who">
        <ProfilePhoto name={name} photo={photo} large={photoLarge} />
        <div>
          <h2>{name}</h2>
          {region && <p>{region}</p>}
          {facts.length > 0 && <p className="hint">{facts.join(' · ')}</p>}
          {mine && <p className="profile-mine">{mine}</p>}
        </div>
      </div>
      {description && <Description text={description} />}
      {(props.action || links.length > 0) && (
        <div className="profile-links">
          {props.action}
          {links.map(({ label, url }) => (
            <OutsideKey key={url} url={url}>
              {label || url}
            </OutsideKey>
          ))}
        </div>
      )}
      {chips.length > 0 && (
        <p className="profile-chips">
          {chips.map((chip) => (
            <span key={chip} className="badge">
              {chip}
            </span>
          ))}
        </p>
      )}
    </div>
  );
}
