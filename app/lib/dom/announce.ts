const readOutMs = 5_000;
/** A screen reader follows a place only once it has seen it; words that are there at once go unheard. */
const settleMs = 150;

let place: HTMLElement | undefined;

function openPlace(): HTMLElement {
  const host = document.createElement('div');
  host.className = 'visually-hidden';
  // Closed off: who searches the page for its words finds them only where they are shown.
  const shadow = host.attachShadow({ mode: 'closed' });
  const region = document.createElement('div');
  region.setAttribute('role', 'status');
  region.ariaAtomic = 'false';
  shadow.append(region);
  document.body.append(host);
  return region;
}

/** Lets a screen reader say what has just appeared, once it has ended its sentence. Nothing of it is seen. */
export function announce(words: string): void {
  if (!place?.isConnected) place = openPlace();
  const region = place;
  const line = document.createElement('p');
  line.textContent = words;
  setTimeout(() => region.append(line), settleMs);
  setTimeout(() => line.remove(), settleMs + readOutMs);
}
