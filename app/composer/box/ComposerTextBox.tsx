import type { KeyboardEvent } from 'react';
import { AutoGrow, type AutoGrowProps } from './AutoGrow';
import { isComposing } from './isComposing';

interface ComposerTextBoxProps extends Omit<AutoGrowProps, 'onChange' | 'onKeyDown'> {
  onChange: (text: string) => void;
  /** Called for Ctrl+Enter and ⌘+Enter. Plain Enter makes a new line. */
  onSend: () => void;
}

/** The resizable text box of a composer. */
export function ComposerTextBox({ onChange, onSend, ...rest }: ComposerTextBoxProps) {
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || isComposing(event)) return;
    event.preventDefault();
    onSend();
  };
  return (
    <AutoGrow
      resizable
      className="composer-box"
      aria-label={rest.placeholder}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={onKeyDown}
      {...rest}
    />
  );
}
