import { Children, Component, isValidElement, type ReactNode } from 'react';
import { hasJustTouched, noteKeysMoved } from './movedKeys';

interface SortedKeysProps {
  /** Names what is there, in its order. By default, the React keys of the children do. */
  order?: string;
  children: ReactNode;
}

const orderOf = ({ order, children }: SortedKeysProps) =>
  order ??
  Children.toArray(children)
    .map((child) => isValidElement(child) && child.key)
    .join(' ');

/**
 * Around keys that change places by themselves, as those of a list do, and around what comes above them: a touch never hits
 * one that has just come.
 */
export class SortedKeys extends Component<SortedKeysProps> {
  override getSnapshotBeforeUpdate(before: SortedKeysProps): null {
    if (orderOf(before) !== orderOf(this.props) && !hasJustTouched()) noteKeysMoved();
    return null;
  }

  // React wants both.
  override componentDidUpdate(): void {}

  override render = () => this.props.children;
}
