import { useState } from 'react';
import { useShowAmbient } from '~/core/device/showAmbient';
import { useTranslate } from '~/i18n/runtime';
import { useMessageCustom } from './useMessageCustom';

const mayOpen = (address: string) => /^(https?:|blob:|data:image\/)/i.test(address);

function OpenablePicture({ src, alt }: { src: string; alt: string }) {
  const picture = <img src={src} alt={alt} loading="lazy" />;
  if (!mayOpen(src)) return picture;
  return (
    <a className="message-picture" href={src} target="_blank" rel="noreferrer">
      {picture}
    </a>
  );
}

/** A picture that tells something. The first tap shows it large, the next opens it apart. */
function Figure({ src }: { src: string }) {
  const t = useTranslate();
  const [large, setLarge] = useState(false);
  if (large) return <OpenablePicture src={src} alt={t('thread.figure')} />;
  return (
    <button type="button" className="message-figure" aria-label={t('thread.openFigure')} onClick={() => setLarge(true)}>
      <img src={src} alt={t('thread.figure')} loading="lazy" />
    </button>
  );
}

export function MessagePicture({ src }: { src: string }) {
  const { figure } = useMessageCustom();
  const ambient = useShowAmbient();
  if (figure) return <Figure src={src} />;
  return ambient ? <OpenablePicture src={src} alt="" /> : null;
}
