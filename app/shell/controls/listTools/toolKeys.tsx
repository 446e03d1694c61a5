import { ArrowDownUp, Funnel, type LucideIcon } from 'lucide-react';
import type { Ref } from 'react';
import { Button } from '~/shell/ui/Button';
import './listTools.css';

interface ToolKeyProps {
  label: string;
  open: boolean;
  onClick: () => void;
  ref?: Ref<HTMLButtonElement>;
}

/** A key that opens a menu beside it. */
const MenuKey = ({
  label,
  open,
  className,
  icon: Icon,
  ...rest
}: ToolKeyProps & { className: string; icon: LucideIcon }) => (
  <Button className={`${className} icon-key`} title={label} aria-haspopup="menu" aria-expanded={open} {...rest}>
    <Icon width="1.15em" height="1.15em" aria-hidden="true" focusable="false" />
    <span className="visually-hidden">{label}</span>
  </Button>
);

/** Opens the filters of a list; `on` while one is active. */
export const FilterButton = ({ on, ...rest }: ToolKeyProps & { on: boolean }) => (
  <MenuKey className={on ? 'filter-button on' : 'filter-button'} icon={Funnel} {...rest} />
);

/** Opens a list's sort options. */
export const SortButton = (props: ToolKeyProps) => <MenuKey className="sort-button" icon={ArrowDownUp} {...props} />;
