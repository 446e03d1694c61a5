import { ArrowDown, ArrowUp } from 'lucide-react';
import { IconKey } from '~/settings/subpage/IconKey';

interface MoveKeysProps {
  upLabel: string;
  downLabel: string;
  first: boolean;
  last: boolean;
  onMove: (step: -1 | 1) => void;
}

/** The keys that move a row of a list one place up or down. */
export const MoveKeys = ({ upLabel, downLabel, first, last, onMove }: MoveKeysProps) => (
  <>
    <IconKey label={upLabel} icon={ArrowUp} disabled={first} onClick={() => onMove(-1)} />
    <IconKey label={downLabel} icon={ArrowDown} disabled={last} onClick={() => onMove(1)} />
  </>
);
