/** A snapshot of the page's DOM. */
export interface PageCopy {
  width: number;
  height: number;
  body: HTMLElement;
  styles: string;
  /** How far the page was scrolled down, in px. */
  scrolled: number;
}

/** The highest pixel ratio worth the file size. */
export const sharpest = 2;

function redraw(image: HTMLImageElement): string | undefined {
  const { naturalWidth, naturalHeight } = image;
  if (!image.complete || !naturalWidth) return undefined;
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(Math.min(naturalWidth, sharpest * image.clientWidth)));
  canvas.height = Math.max(1, Math.round((canvas.width * naturalHeight) / naturalWidth));
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
  return readCanvas(canvas);
}

/** The canvas as an image; nothing if cross-origin content has tainted it. */
function readCanvas(canvas: HTMLCanvasElement): string | undefined {
  try {
    return canvas.toDataURL('image/png');
  } catch {
    return undefined;
  }
}

function copyCanvas(live: HTMLCanvasElement, copy: HTMLElement): void {
  const src = readCanvas(live);
  if (!src) return;
  const image = document.createElement('img');
  image.src = src;
  image.className = live.className;
  // The copy may already be offset by a scrolled ancestor.
  image.style.cssText = copy.style.cssText;
  image.style.width = `${live.clientWidth}px`;
  image.style.height = `${live.clientHeight}px`;
  copy.replaceWith(image);
}

function copyImage(live: HTMLImageElement, copy: Element): void {
  copy.removeAttribute('srcset');
  const src = redraw(live);
  if (src) copy.setAttribute('src', src);
  else copy.removeAttribute('src');
}

function copyInput(live: HTMLInputElement, copy: Element): void {
  if (['checkbox', 'radio'].includes(live.type)) copy.toggleAttribute('checked', live.checked);
  else copy.setAttribute('value', live.value);
}

function copyChoice(live: HTMLSelectElement, copy: Element): void {
  for (const [at, option] of copy.querySelectorAll('option').entries()) {
    option.toggleAttribute('selected', at === live.selectedIndex);
  }
}

/** A copy cannot scroll, so scrolled content is offset instead. */
function copyScroll(live: Element, copy: HTMLElement): void {
  const { scrollLeft, scrollTop } = live;
  if (!scrollLeft && !scrollTop) return;
  copy.style.overflow = 'hidden';
  for (const [at, child] of [...copy.children].entries()) {
    const own = getComputedStyle(live.children[at] as Element).transform;
    const moved = `translate(${-scrollLeft}px, ${-scrollTop}px)`;
    (child as HTMLElement).style.transform = own === 'none' ? moved : `${moved} ${own}`;
  }
}

/** Copies the state that `cloneNode` leaves out. */
function copyState(live: Element, copy: Element): void {
  if (copy instanceof HTMLElement) copyScroll(live, copy);
  if (live instanceof HTMLScriptElement) copy.remove();
  else if (live instanceof HTMLTextAreaElement) copy.textContent = live.value;
  else if (live instanceof HTMLInputElement) copyInput(live, copy);
  else if (live instanceof HTMLSelectElement) copyChoice(live, copy);
  else if (live instanceof HTMLCanvasElement) copyCanvas(live, copy as HTMLElement);
  else if (live instanceof HTMLImageElement) copyImage(live, copy);
  else if (live.matches('video, iframe')) copy.removeAttribute('src');
}

function rulesOf(sheet: CSSStyleSheet): string[] {
  try {
    return [...sheet.cssRules].map(({ cssText }) => cssText);
  } catch {
    // The rules of a cross-origin style sheet cannot be read.
    return [];
  }
}

/** Snapshots the page as it looks now, so that it can be rendered after navigating away. */
export function buildPageCopy(): PageCopy {
  const body = document.body.cloneNode(true) as HTMLElement;
  const live = [...document.body.querySelectorAll('*')];
  const copied = [...body.querySelectorAll('*')];
  if (live.length === copied.length) {
    for (const [at, copy] of copied.entries()) copyState(live[at] as Element, copy);
  }
  return {
    width: window.innerWidth,
    height: window.innerHeight,
    body,
    styles: [...document.styleSheets].flatMap(rulesOf).join('\n'),
    scrolled: window.scrollY,
  };
}
