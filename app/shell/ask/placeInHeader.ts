import { oncePerFrame } from '~/lib/dom/layout';

const bars = 'header.bar:not(.select-bar, .section-bar)';
const lastOnes = '[data-testid="user-chip"], .menu-anchor, .speech-default-chip';

/** Puts a key's place into the header of the page in view, before what stands at the end there. */
function place(slot: Element): void {
  const bar = [...document.querySelectorAll(bars)].find((header) => header.getClientRects().length > 0);
  if (!bar) {
    slot.remove();
    return;
  }
  const next = [...bar.children].find((child) => child.matches(lastOnes)) ?? null;
  // Moving it again would be a change of the page, and so on for ever.
  if (slot.parentElement !== bar || slot.nextElementSibling !== next) bar.insertBefore(slot, next);
}

/** Keeps a key in the header while pages and their headers come and go. Answers how to take it away. */
export function placeInHeader(slot: Element): () => void {
  const stopped = new AbortController();
  const page = new MutationObserver(oncePerFrame(() => place(slot), stopped.signal));
  page.observe(document.body, { childList: true, subtree: true });
  place(slot);
  return () => {
    stopped.abort();
    page.disconnect();
    slot.remove();
  };
}
