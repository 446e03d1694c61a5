import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { keepFocus } from '~/shell/gestures/keyboard';
import { useBackClose } from '~/shell/overlay/backStack';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { pageSelector } from '~/shell/pageSelectors';
import { composerHeight, composerMaxHeight, setComposerHeight } from './composerHeight';
import { setComposerThin, useComposerThin } from './thin';

type ComposerSizeChoice = 'expand' | 'auto' | 'thin';

/**
 * Places a menu above the grip, or below it where that would cover the page's header. In a low window it stands beside the
 * grip, where the second tap of a double tap does not hit it.
 */
function placeBeside(menu: HTMLElement, grip: DOMRect): void {
  const { offsetWidth: width, offsetHeight: height } = menu;
  const header = document.querySelector(pageSelector.header)?.getBoundingClientRect().bottom ?? 0;
  const above = grip.top + 8 - height;
  const top = above >= header ? above : grip.bottom - 4;
  const lowest = window.innerHeight - height;
  const left = top > lowest ? Math.min(grip.right, window.innerWidth - width) : grip.left + (grip.width - width) / 2;
  menu.style.top = `${Math.min(top, lowest)}px`;
  menu.style.left = `${left}px`;
}

/** The sizes of the composer's text box, beside its grip. The text box keeps the focus, and with it the keyboard. */
export function SizeMenu({ onClose }: { onClose: () => void }) {
  const t = useTranslate();
  const thin = useComposerThin();
  const height = useStore(composerHeight);
  const menu = useRef<HTMLDivElement>(null);
  const close = useEffectEvent(onClose);
  useBackClose(true, onClose);

  useLayoutEffect(() => {
    const shown = menu.current;
    const grip = shown?.previousElementSibling;
    if (!shown || !(grip instanceof HTMLElement)) return;
    // In the top layer, where the browser has one, since a composer that scrolls would cut it off.
    shown.showPopover?.();
    placeBeside(shown, grip.getBoundingClientRect());
    if (document.activeElement === grip) shown.querySelector('button')?.focus();
    return () => {
      if (shown.contains(document.activeElement)) grip.focus();
    };
  }, []);
  useEffect(() => {
    const listening = new AbortController();
    const capture = { capture: true, signal: listening.signal };
    const closeIfOutside = ({ target }: Event) => {
      const inside = target instanceof Node && menu.current?.parentElement?.contains(target);
      if (!inside) close();
    };
    window.addEventListener('pointerdown', closeIfOutside, capture);
    window.addEventListener('focusin', closeIfOutside, capture);
    window.addEventListener('resize', () => close(), capture);
    return () => listening.abort();
  }, []);

  const choose = (choice: ComposerSizeChoice) => {
    onClose();
    setComposerThin(choice === 'thin');
    if (choice === 'expand') setComposerHeight(composerMaxHeight());
    if (choice === 'auto') setComposerHeight(null);
  };
  return (
    <div
      ref={menu}
      popover="manual"
      className="menu composer-size"
      role="menu"
      aria-label={t('composer.sizeMenu')}
      data-testid="composer-size"
      data-dpad-layer=""
      onPointerDownCapture={keepFocus}
    >
      <MenuItem data-testid="composer-size-expand" onClick={() => choose('expand')}>
        {t('composer.sizeExpand')}
      </MenuItem>
      <MenuItem data-testid="composer-size-auto" chosen={!thin && height === null} onClick={() => choose('auto')}>
        {t('composer.sizeAuto')}
      </MenuItem>
      <MenuItem data-testid="composer-size-thin" chosen={thin} onClick={() => choose('thin')}>
        {t('composer.sizeThin')}
      </MenuItem>
    </div>
  );
}
