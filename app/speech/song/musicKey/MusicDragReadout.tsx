import type { ReactNode } from 'react';
import { signedText } from '~/lib/text';
import { gestureBadge, type ShownGesture } from '~/speech/player/gestures/keyGesture';
import './MusicDragReadout.css';

interface MusicDragReadoutProps {
  shown: ShownGesture | null;
  level: number | undefined;
  /** What the key shows while it is not dragged. */
  idle: ReactNode;
}

/** The content of the music key: the tracks that a drag skips, the balance that it aims at, or its icon. */
export function MusicDragReadout({ shown, level, idle }: MusicDragReadoutProps) {
  if (shown?.kind === 'side') return <span data-testid="music-drag-n">{gestureBadge(shown)}</span>;
  if (shown?.kind !== 'vert' || level === undefined) return idle;
  return (
    <span className="music-drag-level" data-testid="music-drag-n">
      ♪{signedText(level)}
    </span>
  );
}
