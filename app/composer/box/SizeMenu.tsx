import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { keepFocus } from '~/shell/gestures/keyboard';
import { useBackClose } from '~/shell/overlay/backStack';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { composerHeight, composerMaxHeight, setComposerHeight } from './composerHeight';
import { setComposerThin, useComposerThin } from './thin';

type ComposerSizeChoice = 'expand' | 'auto' | 'thin';

/** Whether the top of an element is off the screen or under something else. */
function isTopCovered(element: Element): boolean {
  const { top, left, width } = element.getBoundingClientRect();
  return top < 0 || !element.contains(document.elementFromPoint(left + width / 2, top + 2));
}

/** The sizes of the composer's text box. It opens above its grip, or below it where there is no room. */
export function SizeMenu({ onClose }: { onClose: () => void }) {
  const t = useTranslate();
  const thin = useComposerThin();
  const height = useStore(composerHeight);
  const menu = useRef<HTMLDivElement>(null);
  const close = useEffectEvent(onClose);
  useBackClose(true, onClose);

  useLayoutEffect(() => {
    const shown = menu.current;
    if (!shown) return;
    if (isTopCovered(shown)) shown.classList.add('below');
    return () => {
      const grip = shown.previousElementSibling;
      if (grip instanceof HTMLElement && shown.contains(document.activeElement)) grip.focus();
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
      className="menu composer-size"
      role="menu"
      aria-label={t('composer.sizeMenu')}
      data-testid="composer-size"
      // The text box keeps the focus, and with it the on-screen keyboard.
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
