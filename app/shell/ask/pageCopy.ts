/*
 * Copies the live page into a detached body plus the text of its style rules, and draws such a
 * copy as a JPEG. Building runs in one go without awaiting, so the page cannot change halfway;
 * drawing is asynchronous and works on the copy. An SVG used as an image cannot load outside
 * resources, so pictures are inlined as data URLs, and state held in properties is written into
 * attributes, styles or text.
 */
import { addressPart } from '~/lib/text';

/** A snapshot of the page's DOM. */
interface PageCopy {
  width: number;
  height: number;
  body: HTMLElement;
  styles: string;
  /** How far the page was scrolled down, in px. */
  scrolled: number;
}

/** The highest pixel ratio worth the file size. */
const sharpest = 2;

function redraw(image: HTMLImageElement): string | undefined {
  const { naturalWidth, naturalHeight } = image;
  // An image that is still loading or broken has nothing to draw.
  if (!image.complete || !naturalWidth) return undefined;
  const canvas = document.createElement('canvas');
  // A 4000×3000 image shown 300px wide becomes 600×450. The lower limit of 1 covers hidden images,
  // whose client width is 0.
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
  // Without a readable picture the cloned canvas stays, which is blank.
  if (!src) return;
  const image = document.createElement('img');
  image.src = src;
  image.className = live.className;
  // The copy may already be offset by a scrolled ancestor.
  image.style.cssText = copy.style.cssText;
  // Style rules written for canvas elements do not match an image, so the size on screen is fixed
  // here.
  image.style.width = `${live.clientWidth}px`;
  image.style.height = `${live.clientHeight}px`;
  copy.replaceWith(image);
}

function copyImage(live: HTMLImageElement, copy: Element): void {
  // A remaining `srcset` would be preferred to the inlined `src`.
  copy.removeAttribute('srcset');
  const src = redraw(live);
  if (src) copy.setAttribute('src', src);
  else copy.removeAttribute('src');
}

function copyInput(live: HTMLInputElement, copy: Element): void {
  // Serializing writes attributes, while the current tick and the typed text live in properties.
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
    // Both child lists still match by position, since a parent is handled before its children and
    // scripts are removed only at their own turn.
    const own = getComputedStyle(live.children[at] as Element).transform;
    const moved = `translate(${-scrollLeft}px, ${-scrollTop}px)`;
    // The offset comes first so that it applies in the parent's coordinates. After a child's own
    // `scale(2)`, it would move the child twice as far.
    (child as HTMLElement).style.transform = own === 'none' ? moved : `${moved} ${own}`;
  }
}

/** Copies the state that `cloneNode` leaves out. */
function copyState(live: Element, copy: Element): void {
  // Must run before a canvas is replaced, because the image that takes its place inherits the
  // style of the copy.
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
  // Live and copied elements are paired by position. If the counts differ, the pairs cannot be
  // relied on, and the plain clone is used. The arrays are fixed, so removing or replacing a copy
  // does not shift later pairs.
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

const widestPx = 1_080;
const jpegQuality = 0.85;
const darkPage = '#0D1412';

const escaped = (text: string) => text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;');

/** Wraps the copy in an SVG, the only image format that can hold a document. */
function toSvg({ width, height, body, styles, scrolled }: PageCopy): string {
  const live = document.documentElement;
  const root = document.implementation.createHTMLDocument().documentElement;
  // Themes set by a class or attribute on the root element keep matching in the copy.
  for (const { name, value } of live.attributes) root.setAttribute(name, value);
  const style = document.createElement('style');
  style.textContent = styles;
  // An image cannot be scrolled, so a page scrolled by 300px gets a top margin of -300px.
  if (scrolled) body.style.marginTop = `${-scrolled}px`;
  root.querySelector('head')?.replaceChildren(style);
  root.querySelector('body')?.replaceWith(body);
  // Within the SVG document `:root` matches the svg element, so it needs the page's root class and
  // inline style too.
  const look = `class="${escaped(live.className)}" style="${escaped(live.style.cssText)}"`;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" ${look}>
    <foreignObject width="100%" height="100%">${new XMLSerializer().serializeToString(root)}</foreignObject></svg>`;
}

const load = (src: string) =>
  new Promise<HTMLImageElement>((resolve, reject) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error('the copy would not draw'));
    image.src = src;
  });

/** The page's background colour. */
function pageColour(): string {
  const colours = [document.body, document.documentElement].map((element) => getComputedStyle(element).backgroundColor);
  return colours.find((colour) => colour && colour !== 'rgba(0, 0, 0, 0)') ?? darkPage;
}

/** Renders a page copy to a JPEG. */
export async function drawPageCopy(copy: PageCopy): Promise<Blob | null> {
  // Read before the first await, since the user may be on another page once the image has loaded.
  const colour = pageColour();
  const image = await load(`data:image/svg+xml;charset=utf-8,${addressPart(toSvg(copy))}`);
  const scale = Math.min(window.devicePixelRatio || 1, sharpest, widestPx / copy.width);
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(copy.width * scale);
  canvas.height = Math.round(copy.height * scale);
  const pen = canvas.getContext('2d');
  if (!pen) return null;
  // JPEG has no transparency, so whatever the copy leaves unpainted needs a colour beneath it.
  pen.fillStyle = colour;
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.drawImage(image, 0, 0, canvas.width, canvas.height);
  return new Promise((drawn) => canvas.toBlob(drawn, 'image/jpeg', jpegQuality));
}
