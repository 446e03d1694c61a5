import { type KeyboardEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { observeWidth } from '~/lib/dom/layout';
import { isKeyboardUp } from '~/shell/gestures/keyboard';
import './listTools.css';

interface GrowSearchBoxProps {
  value: string;
  placeholder: string;
  onChange: (text: string) => void;
  className?: string;
  autoFocus?: boolean;
}

function fitHeight(box: HTMLTextAreaElement | null): void {
  if (!box) return;
  box.style.height = 'auto';
  box.style.height = `${box.scrollHeight}px`;
}

/** A single-line search box that wraps and grows to show a long query in full. */
export function GrowSearchBox({ value, placeholder, onChange, className = '', autoFocus }: GrowSearchBoxProps) {
  const box = useRef<HTMLTextAreaElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text is measured in the box
  useLayoutEffect(() => fitHeight(box.current), [value]);
  useEffect(() => (box.current ? observeWidth(box.current, () => fitHeight(box.current)) : undefined), []);

  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    // While composing, these keys belong to the input method.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') {
      event.preventDefault();
      // Otherwise the focus stays, so that the arrow keys go on from here to the results.
      if (isKeyboardUp()) event.currentTarget.blur();
    }
    if (event.key === 'Escape') {
      // Escape is consumed when it clears text, so the surrounding sheet stays open.
      if (value) event.stopPropagation();
      onChange('');
    }
  };
  return (
    <textarea
      ref={box}
      className={`grow-box ${className}`.trim()}
      rows={1}
      value={value}
      placeholder={placeholder}
      aria-label={placeholder}
      spellCheck={false}
      enterKeyHint="search"
      // biome-ignore lint/a11y/noAutofocus: the caller knows that the user came here to search
      autoFocus={autoFocus}
      onChange={(event) => onChange(event.target.value.replace(/\s*[\r\n]+\s*/g, ' '))}
      onKeyDown={onKeyDown}
    />
  );
}
