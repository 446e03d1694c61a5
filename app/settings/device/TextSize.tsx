/*
 * Offers the text sizes as a row of keys and marks the one in use. The size is kept outside React:
 * a press sets it there, and the event brings the new value back into the render.
 */
import { useSyncExternalStore } from 'react';
import { useAdvancedMode } from '~/core/net/features/advancedMode';
import { useTranslate } from '~/i18n/runtime';
import { Keys } from '~/settings/page/Stack';
import { currentTextSize, setTextSize, textSizeEvent } from '~/shell/start/textSize/textSize';
import { type TextSizeId, textSizes } from '~/shell/start/textSize/textSizes';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';
import './device.css';

/** The sizes that are offered outside advanced mode. */
const plainTextSizes: TextSizeId[] = ['small', 'default', 'large', 'max'];

/**
 * Defined outside the component so that its identity stays the same; a new function in each render
 * would make React subscribe again each time.
 */
function onTextSize(listener: () => void): () => void {
  window.addEventListener(textSizeEvent, listener);
  return () => window.removeEventListener(textSizeEvent, listener);
}

/** The size of all text. It follows a pinch too. */
export function TextSize() {
  const t = useTranslate();
  const advanced = useAdvancedMode();
  const current = useSyncExternalStore(onTextSize, currentTextSize);
  // The current size is offered even if it is not a plain one, so that a key is pressed outside
  // advanced mode too.
  const offered = textSizes.filter(({ id }) => advanced || id === current || plainTextSizes.includes(id));
  return (
    <Section title={t('settings.textSize')} hint={t('settings.textSizeHint')}>
      <Keys>
        {offered.map(({ id, label }) => (
          <Key
            key={id}
            className="text-size-key"
            on={id === current}
            aria-pressed={id === current}
            onClick={() => setTextSize(id)}
          >
            {t(label)}
          </Key>
        ))}
      </Keys>
    </Section>
  );
}
