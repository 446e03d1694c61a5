import { oncePerFrame } from '~/lib/dom/layout';
import { pageSelector } from '~/shell/pageSelectors';

/** Inserts the slot into the visible header, before its trailing elements. */
function place(slot: Element): void {
  const bar = [...document.querySelectorAll(pageSelector.askKeyHeader)].find(
    (header) => header.getClientRects().length > 0,
  );
  if (!bar) {
    slot.remove();
    return;
  }
  const next = [...bar.children].find((child) => child.matches(pageSelector.headerEnd)) ?? null;
  // Inserting it again would trigger the mutation observer in an endless loop.
  if (slot.parentElement !== bar || slot.nextElementSibling !== next) bar.insertBefore(slot, next);
}

/** Keeps the slot in the header as pages change. Returns a function that removes it. */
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
