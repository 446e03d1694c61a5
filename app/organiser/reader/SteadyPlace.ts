import { Component, type ReactNode } from 'react';
import { placesInView, type ReadingPlace, returnToPlaces } from './useReadingPlace';

interface SteadyPlaceProps {
  /** The area that scrolls. */
  area: HTMLElement | null;
  /** What is shown there; nothing while it loads. */
  shown: object | undefined;
  children: ReactNode;
}

/** Around a text that others change while it is read: what was in view stays there. Hooks can't measure that. */
export class SteadyPlace extends Component<SteadyPlaceProps> {
  override getSnapshotBeforeUpdate(before: SteadyPlaceProps): ReadingPlace[] | null {
    const { area, shown } = this.props;
    return area && before.shown && shown && shown !== before.shown ? placesInView(area) : null;
  }

  override componentDidUpdate(_before: SteadyPlaceProps, _state: unknown, places: ReadingPlace[] | null): void {
    if (places && this.props.area) returnToPlaces(this.props.area, places);
  }

  override render = () => this.props.children;
}
