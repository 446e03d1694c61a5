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

/** Keeps it there while pages and their headers come and go. Answers how to take it away. */
export function placeInHeader(slot: Element): () => void {
  let frame = 0;
  const placeNow = () => {
    frame = 0;
    place(slot);
  };
  const page = new MutationObserver(() => {
    frame ||= requestAnimationFrame(placeNow);
  });
  page.observe(document.body, { childList: true, subtree: true });
  placeNow();
  return () => {
    cancelAnimationFrame(frame);
    page.disconnect();
    slot.remove();
  };
}
