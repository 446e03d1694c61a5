import type { LucideIcon } from 'lucide-react';
import { Key } from '~/shell/ui/Key';

interface IconKeyProps {
  label: string;
  icon: LucideIcon;
  disabled?: boolean;
  waits?: boolean;
  onClick: () => void;
}

/** A key that shows only an icon, at the end of a row or of the page's bar. */
export const IconKey = ({ label, icon: Icon, ...rest }: IconKeyProps) => (
  <Key look="icon" aria-label={label} title={label} {...rest}>
    <Icon size="1em" aria-hidden />
  </Key>
);
