import { Component, type ReactNode } from 'react';
import { placeIn, type ReadingPlace, scrollToPlace } from './useReadingPlace';

interface SteadyPlaceProps {
  /** The area that scrolls. */
  area: HTMLElement | null;
  /** What is shown there; nothing while it loads. */
  shown: object | undefined;
  children: ReactNode;
}

/** Around a text that others change while it is read: what was at the top of its area stays there. Hooks can't measure that. */
export class SteadyPlace extends Component<SteadyPlaceProps> {
  override getSnapshotBeforeUpdate(before: SteadyPlaceProps): ReadingPlace | null {
    const { area, shown } = this.props;
    return area && before.shown && shown && shown !== before.shown ? placeIn(area) : null;
  }

  override componentDidUpdate(_before: SteadyPlaceProps, _state: unknown, place: ReadingPlace | null): void {
    if (place && this.props.area) scrollToPlace(this.props.area, place);
  }

  override render = () => this.props.children;
}
