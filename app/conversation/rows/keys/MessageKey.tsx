import type { ButtonHTMLAttributes, ReactNode, Ref } from 'react';

interface MessageKeyProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  testId: string;
  label: string;
  icon: ReactNode;
  ref?: Ref<HTMLButtonElement>;
}

/** A small icon key under a message, with its label as a tooltip. */
export const MessageKey = ({ testId, label, icon, className = '', children, ...rest }: MessageKeyProps) => (
  <button
    type="button"
    className={`msg-act ${className}`.trim()}
    data-testid={testId}
    aria-label={label}
    title={label}
    {...rest}
  >
    {icon}
    {children}
  </button>
);
