import { ArrowDown, ArrowUp } from 'lucide-react';
import { Key } from '~/shell/ui/Key';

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
    <Key look="icon" aria-label={upLabel} title={upLabel} disabled={first} onClick={() => onMove(-1)}>
      <ArrowUp size="1em" aria-hidden />
    </Key>
    <Key look="icon" aria-label={downLabel} title={downLabel} disabled={last} onClick={() => onMove(1)}>
      <ArrowDown size="1em" aria-hidden />
    </Key>
  </>
);
