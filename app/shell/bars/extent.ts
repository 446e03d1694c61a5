/** How an element stands that scrolls, in px. */
export interface Extent {
  top: number;
  /** Of all that it holds, and of the part that shows. */
  height: number;
  client: number;
}

const slackPx = 4;

export const extentOf = ({ scrollTop, scrollHeight, clientHeight }: Element): Extent => ({
  top: scrollTop,
  height: scrollHeight,
  client: clientHeight,
});

export const belowView = ({ top, height, client }: Extent) => height - top - client;
export const canScroll = ({ height, client }: Extent) => height > client + slackPx;
export const isAtFoot = (extent: Extent) => canScroll(extent) && belowView(extent) < slackPx;

/** Since when an element stands at its foot. Content that shrinks under one that already stood there moves nothing. */
export function footSince(
  since: number | undefined,
  was: Extent | undefined,
  is: Extent,
  now: number,
): number | undefined {
  if (!isAtFoot(is)) return undefined;
  const lost = was ? was.height - is.height : 0;
  const onlyShrank = was && lost > 0 && was.top - is.top <= lost + 1;
  return onlyShrank && since !== undefined ? since : now;
}
