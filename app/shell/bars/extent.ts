/** An element's scroll metrics, in px. */
export interface Extent {
  top: number;
  /** `scrollHeight` and `clientHeight`. */
  height: number;
  client: number;
}

const slackPx = 4;

/** An iPhone's page gives way past its ends and springs back, which scrolls nothing. This keeps a position within the page. */
export const withinPage = ({ scrollHeight, clientHeight }: Element, top: number): number =>
  Math.max(0, Math.min(top, scrollHeight - clientHeight));

export const extentOf = (element: Element): Extent => ({
  top: withinPage(element, element.scrollTop),
  height: element.scrollHeight,
  client: element.clientHeight,
});

export const belowView = ({ top, height, client }: Extent) => height - top - client;
export const canScroll = ({ height, client }: Extent) => height > client + slackPx;
export const isAtBottom = (extent: Extent) => canScroll(extent) && belowView(extent) < slackPx;

/** When the element reached its bottom. Content shrinking while it is already there does not restart the time. */
export function atBottomSince(
  since: number | undefined,
  was: Extent | undefined,
  is: Extent,
  now: number,
): number | undefined {
  if (!isAtBottom(is)) return undefined;
  const lost = was ? was.height - is.height : 0;
  const onlyShrank = was && lost > 0 && was.top - is.top <= lost + 1;
  return onlyShrank && since !== undefined ? since : now;
}
