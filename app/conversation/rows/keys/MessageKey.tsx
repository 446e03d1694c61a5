import type { ReactNode, Ref } from 'react';
import { Button, type ButtonProps } from '~/shell/ui/Button';

interface MessageKeyProps extends ButtonProps {
  testId: string;
  label: string;
  icon: ReactNode;
  ref?: Ref<HTMLButtonElement>;
}

/** A small icon key under a message, with its label as a tooltip. */
export const MessageKey = ({ testId, label, icon, className = '', children, ...rest }: MessageKeyProps) => (
  <Button className={`msg-act ${className}`.trim()} data-testid={testId} aria-label={label} title={label} {...rest}>
    {icon}
    {children}
  </Button>
);
