import type { ChangeEvent, KeyboardEvent } from 'react';
import { AutoGrow, type AutoGrowProps } from './AutoGrow';
import { isComposing } from './isComposing';

interface AutoGrowLineProps extends Omit<AutoGrowProps, 'resizable'> {
  onEnter?: () => void;
}

const joinLines = (text: string) => text.replace(/[\r\n]+/g, ' ');

/** Puts the text of a box on one line, and leaves the caret at its words. */
function keepOneLine(box: HTMLTextAreaElement): void {
  const line = joinLines(box.value);
  if (line === box.value) return;
  const caret = joinLines(box.value.slice(0, box.selectionStart)).length;
  box.value = line;
  box.setSelectionRange(caret, caret);
}

/** An entry without line breaks, which may still wrap when it is long. */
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
