import type { ButtonHTMLAttributes, ReactNode, Ref } from 'react';

interface MessageKeyProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  testId: string;
  label: string;
  icon: ReactNode;
  ref?: Ref<HTMLButtonElement>;
}

/** A small key under a message: a sign, whose meaning is told on demand. */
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
