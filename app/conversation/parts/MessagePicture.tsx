import { useState } from 'react';
import { useRowItem } from '~/conversation/timeline/useRowItem';
import { useShowAmbient } from '~/core/device/switches';
import { isWebAddress } from '~/core/native/webAddress';
import { useTranslate } from '~/i18n/runtime';

const mayOpen = (address: string) => isWebAddress(address) || /^(blob:|data:image\/)/i.test(address);

function OpenablePicture({ src, alt }: { src: string; alt: string }) {
  const picture = <img src={src} alt={alt} loading="lazy" />;
  if (!mayOpen(src)) return picture;
  return (
    <a className="message-picture" href={src} target="_blank" rel="noreferrer">
      {picture}
    </a>
  );
}

/** A picture that is part of the content. The first tap enlarges it, the next opens it in a new window. */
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

/** A reply's picture. Decorative ones show only when the user has switched them on. */
export function MessagePicture({ src }: { src: string }) {
  const figure = useRowItem().message?.spoken?.figure;
  const ambient = useShowAmbient();
  if (figure) return <Figure src={src} />;
  return ambient ? <OpenablePicture src={src} alt="" /> : null;
}
