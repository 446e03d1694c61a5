import { type CSSProperties, type RefObject, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslate } from '~/i18n/runtime';
import { Mark } from '~/shell/brand/Mark';
import { followSpot, type KeyPlace } from './followSpot';
import './menuKey.css';

interface MenuKeyProps {
  /** The space that the header reserves for the key. Without it, the key looks for a `.menu-spot`. */
  spot?: RefObject<HTMLElement | null>;
  open: boolean;
  onOpen: () => void;
}

const placed = ({ top, left }: KeyPlace) =>
  ({ '--menu-key-top': `${top}px`, '--menu-key-left': `${left}px` }) as CSSProperties;

/** The key that opens the menu. It floats above the page, so that it stays when the header is hidden. */
export function MenuKey({ spot, open, onOpen }: MenuKeyProps) {
  const t = useTranslate();
  // First in the document, so that the keyboard and screen readers reach it first.
  const [host] = useState(() => document.createElement('div'));
  const [place, setPlace] = useState<KeyPlace>();

  useLayoutEffect(() => {
    document.body.prepend(host);
    return () => host.remove();
  }, [host]);
  useLayoutEffect(
    () =>
      followSpot(spot?.current, (next) =>
        setPlace((now) => (now?.top === next.top && now.left === next.left ? now : next)),
      ),
    [spot],
  );

  return createPortal(
    <button
      type="button"
      className="menu-key"
      data-testid="menu-key"
      title={t('nav.menu')}
      aria-label={t('nav.menu')}
      aria-haspopup="menu"
      aria-expanded={open}
      style={place && placed(place)}
      onClick={onOpen}
    >
      <Mark bare size={44} />
      <svg className="menu-key-caret" viewBox="0 0 10 6" aria-hidden="true" focusable="false">
        <path d="m1 1 4 4 4-4" />
      </svg>
    </button>,
    host,
  );
}
