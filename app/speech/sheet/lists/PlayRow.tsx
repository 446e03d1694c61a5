import type { ReactNode } from 'react';
import { Button } from '~/shell/ui/Button';
import './lists.css';

interface PlayRowProps {
  /** A number or an icon before the title. */
  mark: ReactNode;
  title: string;
  label: string;
  waits?: boolean;
  testId?: string;
  onPlay: () => void;
  /** Details after the title. They stand outside the key, whose label would hide them from a screen reader. */
  children?: ReactNode;
}

/** A row of the player's lists. Its title is the key, and a press anywhere on the row reaches it. */
export const PlayRow = ({ mark, title, label, waits, testId, onPlay, children }: PlayRowProps) => (
  <div className="row-play">
    <span className="row-mark" aria-hidden>
      {mark}
    </span>
    <Button className="row-title" aria-label={label} data-testid={testId} waits={waits} onClick={onPlay}>
      {title}
    </Button>
    {children}
  </div>
);
