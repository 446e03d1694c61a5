import type { RefObject } from 'react';
import { ComposerTextBox } from '~/composer/box/ComposerFrame';
import { typeInto, useShownText } from '~/composer/composerText';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { isNative } from '~/core/native/bridge';
import { useTranslate } from '~/i18n/runtime';
import { useRootClass } from '~/lib/dom/classNames';

interface ThreadTextBoxProps {
  box: RefObject<HTMLTextAreaElement | null>;
  onPointerDown?: () => void;
}

/** A thread's text box. It alone renders again for every keystroke. */
export function ThreadTextBox({ box, onPointerDown }: ThreadTextBoxProps) {
  const t = useTranslate();
  const { composer, options, send } = useThreadRuntime();
  const text = useShownText(composer.text);
  // The style sheets keep a composer with text on screen when the bars hide.
  useRootClass('has-draft', /\S/.test(text) && !options.docked);
  return (
    <ComposerTextBox
      ref={box}
      value={text}
      placeholder={options.placeholder ?? t('composer.placeholder')}
      enterKeyHint={isNative() ? 'send' : 'enter'}
      onPointerDown={onPointerDown}
      onChange={(typed) => typeInto(composer.text, typed)}
      onSend={() => options.disabled || send()}
    />
  );
}
