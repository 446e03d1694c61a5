const readOutMs = 5_000;
/** Screen readers only announce changes to a live region they have already seen, so the text is added after a delay. */
const settleMs = 150;

let place: HTMLElement | undefined;

function openPlace(): HTMLElement {
  const host = document.createElement('div');
  host.className = 'visually-hidden';
  host.toggleAttribute('data-never-inert', true);
  // A closed shadow root keeps the text out of page searches.
  const shadow = host.attachShadow({ mode: 'closed' });
  const region = document.createElement('div');
  region.setAttribute('role', 'status');
  region.ariaAtomic = 'false';
  shadow.append(region);
  document.body.append(host);
  return region;
}

/** Announces a text politely to screen readers, without showing it. */
export function announce(words: string): void {
  if (!place?.isConnected) place = openPlace();
  const region = place;
  const line = document.createElement('p');
  line.textContent = words;
  setTimeout(() => region.append(line), settleMs);
  setTimeout(() => line.remove(), settleMs + readOutMs);
}
