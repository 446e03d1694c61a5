import type { ChangeEvent, KeyboardEvent } from 'react';
import { AutoGrow, type AutoGrowProps } from './AutoGrow';
import { isComposing } from './isComposing';

interface AutoGrowLineProps extends Omit<AutoGrowProps, 'resizable'> {
  onEnter?: () => void;
}

/** An entry without line breaks, which may still wrap when it is long. */
export function AutoGrowLine({ maxRows = 4, onChange, onKeyDown, onEnter, ...rest }: AutoGrowLineProps) {
  const change = (event: ChangeEvent<HTMLTextAreaElement>) => {
    const box = event.target;
    const line = box.value.replace(/[\r\n]+/g, ' ');
    if (line !== box.value) box.value = line;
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
