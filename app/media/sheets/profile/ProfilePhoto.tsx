import { useEffect, useState } from 'react';
import { LazyMediaViewer } from '~/files/viewer/LazyMediaViewer';
import { useTranslate } from '~/i18n/runtime';
import { MediaArt } from '~/media/ui/MediaArt';

/** The letter that stands in for a missing photo. */
export const initialOf = (name: string) => [...name.trim()][0]?.toUpperCase() ?? '';

interface PhotoProps {
  name: string;
  photo: string;
  large?: string;
}

/** Shows the small photo at once, and the large one when it has loaded. */
function PhotoViewer({ name, photo, large, onClose }: PhotoProps & { onClose: () => void }) {
  const t = useTranslate();
  const [loaded, setLoaded] = useState<string>();
  useEffect(() => {
    if (!large || large === photo) return;
    const image = new Image();
    image.referrerPolicy = 'no-referrer';
    image.onload = () => setLoaded(large);
    image.src = large;
    return () => {
      image.onload = null;
    };
  }, [photo, large]);
  return <LazyMediaViewer src={loaded ?? photo} alt={t('people.photoOf', { name })} caption={name} onClose={onClose} />;
}

/** A profile's photo, which enlarges when pressed; the name's initial if it is missing or broken. */
export function ProfilePhoto({ name, photo, large }: Omit<PhotoProps, 'photo'> & { photo?: string }) {
  const t = useTranslate();
  const [broken, setBroken] = useState<string>();
  const [enlarged, setEnlarged] = useState(false);
  const shown = photo === broken ? undefined : photo;
  const art = (
    <MediaArt src={shown} kind="person" shape="round">
      {initialOf(name)}
    </MediaArt>
  );
  if (!shown) return art;
  return (
    <>
      <button
        type="button"
        className="profile-photo"
        aria-label={t('people.enlarge', { name })}
        data-testid="media-profile-photo"
        onErrorCapture={() => setBroken(shown)}
        onClick={() => setEnlarged(true)}
      >
        {art}
      </button>
      {enlarged && <PhotoViewer name={name} photo={shown} large={large} onClose={() => setEnlarged(false)} />}
    </>
  );
}
