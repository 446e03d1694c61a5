import { afterVisible } from '~/lib/dom/visibility';
import { createStore } from '~/lib/store';

/** A recording or a photo that the user has thrown away before it was in the box. */
interface ThrownAway {
  draftKey: string;
  name: string;
  undo: () => void;
}

const undoMs = 6_000;

/** It outlives the composer, so that the user can leave and return to it. */
export const thrownAway = createStore<ThrownAway | null>(null);

/** Offers for a while to bring it back. */
export function offerUndo(thrown: ThrownAway): void {
  thrownAway.set(thrown);
  afterVisible(undoMs, () => thrownAway.set((last) => (last === thrown ? null : last)));
}
