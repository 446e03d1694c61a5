import { Component, type ReactNode } from 'react';
import { hasJustTouched, noteKeysMoved } from './movedKeys';

interface SortedKeysProps {
  /** Names what is there, in its order. */
  order: string;
  children: ReactNode;
}

/**
 * Around keys that change places by themselves, as those of a list do, and around what comes above them: a touch never hits
 * one that has just come.
 */
export class SortedKeys extends Component<SortedKeysProps> {
  override getSnapshotBeforeUpdate({ order }: SortedKeysProps): null {
    if (order !== this.props.order && !hasJustTouched()) noteKeysMoved();
    return null;
  }

  // React wants both.
  override componentDidUpdate(): void {}

  override render = () => this.props.children;
}
