import * as v from 'valibot';
import { createStore, storedStore, textForm } from '~/lib/store';
import type { OnVertical } from '~/shell/gestures/useSwipeAway';

const edges = ['top', 'bottom'] as const;
export type Edge = (typeof edges)[number];

/** The edge of the screen that the notices stand at. */
export const noticesEdge = storedStore<Edge>('mivora.noticesEdge', v.picklist(edges), 'top', textForm);
/** How far the user has dragged the notices up or down, in px. */
export const noticesDrag = createStore(0);

const farEnough = 120;
const fastEnough = 0.6;

/** Lets the notices follow a drag. One that is far or fast enough takes them to the other edge. */
export const moveNoticesEdge: OnVertical = (dy, ended, speed = 0) => {
  noticesDrag.set(ended ? 0 : dy);
  if (!ended) return;
  const atTop = noticesEdge.get() === 'top';
  const away = atTop ? dy : -dy;
  if (away >= farEnough || (away > 0 && speed >= fastEnough)) noticesEdge.set(atTop ? 'bottom' : 'top');
};
