import type { ChangeEvent, KeyboardEvent } from 'react';
import { AutoGrow, type AutoGrowProps } from './AutoGrow';
import { isComposing } from './isComposing';

interface AutoGrowLineProps extends Omit<AutoGrowProps, 'resizable'> {
  onEnter?: () => void;
}

const joinLines = (text: string) => text.replace(/[\r\n]+/g, ' ');

/** Replaces the line breaks in a box with spaces, keeping the caret's place. */
function keepOneLine(box: HTMLTextAreaElement): void {
  const line = joinLines(box.value);
  if (line === box.value) return;
  const caret = joinLines(box.value.slice(0, box.selectionStart)).length;
  box.value = line;
  box.setSelectionRange(caret, caret);
}

/** A text box without line breaks. A long text still wraps. */
export function AutoGrowLine({ maxRows = 4, onChange, onKeyDown, onEnter, ...rest }: AutoGrowLineProps) {
  const change = (event: ChangeEvent<HTMLTextAreaElement>) => {
    keepOneLine(event.target);
    onChange?.(event);
  };
  const press = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    onKeyDown?.(event);
    if (event.key !== 'Enter' || event.shiftKey || event.defaultPrevented || isComposing(event)) return;
    event.preventDefault();
    onEnter?.();
  };
  return <AutoGrow {...rest} maxRows={maxRows} onChange={change} onKeyDown={press} />;
}
