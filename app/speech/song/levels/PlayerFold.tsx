import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { type Store, useStore } from '~/lib/store';
import './levels.css';

interface PlayerFoldProps {
  title: string;
  /** Keeps whether the fold is open. */
  openStore: Store<boolean>;
  testId: string;
  children: ReactNode;
}

/** A group of settings in a full player that can be folded away. Its content exists only while it is open. */
export function PlayerFold({ title, openStore, testId, children }: PlayerFoldProps) {
  const open = useStore(openStore);
  return (
    <details
      className="player-fold"
      open={open}
      data-testid={testId}
      data-no-sheet-drag
      onToggle={(event) => openStore.set(event.currentTarget.open)}
    >
      <summary>
        {title}
        <ChevronDown />
      </summary>
      {open && children}
    </details>
  );
}
