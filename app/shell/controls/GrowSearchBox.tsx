import { type KeyboardEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { observeWidth } from '~/lib/dom/layout';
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

/** A search box that shows a long question whole. It holds one line of text, however many rows that takes. */
export function GrowSearchBox({ value, placeholder, onChange, className = '', autoFocus }: GrowSearchBoxProps) {
  const box = useRef<HTMLTextAreaElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text is measured in the box
  useLayoutEffect(() => fitHeight(box.current), [value]);
  useEffect(() => (box.current ? observeWidth(box.current, () => fitHeight(box.current)) : undefined), []);

  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    // These keys are the input method's own while it puts a word together.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') {
      event.preventDefault();
      event.currentTarget.blur();
    }
    if (event.key === 'Escape') {
      // With something to clear, the key is used up: what the box stands in stays open.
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
