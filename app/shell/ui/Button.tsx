import { type ComponentProps, createContext, type FocusEvent, type MouseEvent, use, useState } from 'react';

/** Everything inside that can be changed or pressed waits for a request. */
export const WaitingContext = createContext(false);

/** Whether a control waits: for a request of its own, or because all around it does. */
export function useWaits(own = false): boolean {
  return use(WaitingContext) || own;
}

export interface ButtonProps extends ComponentProps<'button'> {
  /** A request is under way, this button's own or another's. It can be reached meanwhile, but not pressed. */
  waits?: boolean;
}

const startsPress = /^on(?:DoubleClick|ContextMenu|(?:Pointer|Mouse|Key)Down|TouchStart)$/;

/** Without the handlers that begin something. Those that end it stay, for a finger that is still down. */
const withoutPresses = (props: ComponentProps<'button'>): ComponentProps<'button'> =>
  Object.fromEntries(Object.entries(props).filter(([name]) => !startsPress.test(name)));

function ignore(event: MouseEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/**
 * The button under every key. A browser takes the focus from a button that it disables, and the next press would be on
 * something else. So one that waits, or that its own press has brought to its limit, only says that it is disabled.
 */
export function Button({ waits, disabled = false, onFocus, onBlur, ...rest }: ButtonProps) {
  const [hasFocus, setFocus] = useState(false);
  const isWaiting = useWaits(waits);
  const keepsFocus = isWaiting || (disabled && hasFocus);
  const noteFocus = (event: FocusEvent<HTMLButtonElement>) => {
    // After a pointer's press, Space shall scroll the page again.
    setFocus(event.currentTarget.matches(':focus-visible'));
    onFocus?.(event);
  };
  const noteBlur = (event: FocusEvent<HTMLButtonElement>) => {
    // It is still the page's focused element while another window is in use.
    if (document.activeElement !== event.currentTarget) setFocus(false);
    onBlur?.(event);
  };
  return (
    <button
      type="button"
      {...(keepsFocus ? { ...withoutPresses(rest), onClick: ignore, 'aria-disabled': true } : rest)}
      disabled={disabled && !keepsFocus}
      onFocus={noteFocus}
      onBlur={noteBlur}
    />
  );
}
