import * as v from 'valibot';
import { createStore, storedStore, textCodec } from '~/lib/store';
import { swipeSpeed } from '~/shell/gestures/press';
import type { OnVertical } from '~/shell/gestures/useSwipeAway';

const edges = ['top', 'bottom'] as const;
export type Edge = (typeof edges)[number];

/** The screen edge at which the notices show. */
export const noticesEdge = storedStore<Edge>('mivora.noticesEdge', v.picklist(edges), 'top', textCodec);
/** How far the user has dragged the notices up or down, in px. */
export const noticesDrag = createStore(0);

const farEnoughPx = 120;

/** Lets the notices follow a drag. One that is far or fast enough takes them to the other edge. */
export const moveNoticesEdge: OnVertical = (dy, ended, speed = 0) => {
  noticesDrag.set(ended ? 0 : dy);
  if (!ended) return;
  const atTop = noticesEdge.get() === 'top';
  const away = atTop ? dy : -dy;
  if (away >= farEnoughPx || (away > 0 && speed >= swipeSpeed)) noticesEdge.set(atTop ? 'bottom' : 'top');
};
