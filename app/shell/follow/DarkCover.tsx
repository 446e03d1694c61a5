import { useEffect, useEffectEvent } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { swallowNextClick } from '~/shell/gestures/swallowClick';

/** Keeps the screen black until something plays. Any press or key only dismisses it. */
export function DarkCover({ onPress }: { onPress: () => void }) {
  const t = useTranslate();
  const press = useEffectEvent(onPress);
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      // Escape is left to the back stack, which also closes the cover.
      if (!event.isTrusted || event.key === 'Escape') return;
      event.preventDefault();
      event.stopImmediatePropagation();
      press();
    };
    window.addEventListener('keydown', onKey, true);
    return () => window.removeEventListener('keydown', onKey, true);
  }, []);
  return (
    <div
      className="stage-dark"
      data-testid="stage-dark"
      data-never-inert
      role="img"
      aria-label={t('stage.dark')}
      onPointerDown={(event) => {
        event.preventDefault();
        event.stopPropagation();
        swallowNextClick();
        onPress();
      }}
    />
  );
}
