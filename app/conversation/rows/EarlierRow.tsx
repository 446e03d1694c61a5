import { type MouseEvent, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { focusOn } from '~/shell/focus/focusOn';
import { pageSelector } from '~/shell/pageSelectors';
import { Key } from '~/shell/ui/Key';

/** The messages before the loaded ones. */
export interface EarlierMessages {
  loading: boolean;
  error: string;
  /** Resolves to false when nothing was loaded. */
  load: () => Promise<boolean>;
}

interface EarlierRowProps {
  earlier: EarlierMessages;
  /** Resolves to whether messages were loaded. */
  onPress: () => Promise<boolean | undefined>;
}

/** The key above the first loaded message that loads more. */
export function EarlierRow({ earlier, onPress }: EarlierRowProps) {
  const t = useTranslate();
  const key = useRef<HTMLButtonElement>(null);
  // With the last of them the key goes. Nothing else may take its focus while the view settles.
  const leaveToView = useEffectEvent(() => {
    const view = document.activeElement === key.current && key.current?.closest<HTMLElement>(pageSelector.viewport);
    if (view) queueMicrotask(() => focusOn(view));
  });
  useLayoutEffect(() => () => leaveToView(), []);

  const press = async ({ currentTarget }: MouseEvent) => {
    const view = currentTarget.closest(pageSelector.viewport);
    const next = view?.querySelector<HTMLElement>(pageSelector.message);
    const isLoaded = await onPress();
    const focused = document.activeElement;
    // The key is now far above the reader. Tab goes on from the message that was under it.
    if (isLoaded !== false && next && (focused === currentTarget || focused === view)) focusOn(next);
  };
  return (
    <div className="earlier">
      <Key ref={key} look="quiet" className="earlier-button" waits={earlier.loading} onClick={press}>
        {earlier.loading ? t('common.loading') : t('composer.loadEarlier')}
      </Key>
      {earlier.error && <p className="error">{earlier.error}</p>}
    </div>
  );
}
