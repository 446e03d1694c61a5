/*
 * Turns a snapshot of the page into a JPEG: the copy is wrapped in an SVG, loaded as an image and
 * painted on a canvas over the page's colour. The copy's body is moved into the new document and
 * may get a margin, so the caller hands it over. An SVG that will not load rejects; a missing
 * canvas context or a failed encoding gives null.
 */
import { addressPart } from '~/lib/text';
import { type PageCopy, sharpest } from './pageCopy';

const widestPx = 1_080;
const jpegQuality = 0.85;
const darkPage = '#0D1412';

/**
 * The ampersand goes first, or those of the entities added after it would be escaped again.
 */
const escaped = (text: string) => text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;');

/** Wraps the copy in an SVG, the only image format that can hold a document. */
function toSvg({ width, height, body, styles, scrolled }: PageCopy): string {
  const live = document.documentElement;
  const root = document.implementation.createHTMLDocument().documentElement;
  for (const { name, value } of live.attributes) root.setAttribute(name, value);
  const style = document.createElement('style');
  style.textContent = styles;
  if (scrolled) body.style.marginTop = `${-scrolled}px`;
  root.querySelector('head')?.replaceChildren(style);
  root.querySelector('body')?.replaceWith(body);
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
  const colour = pageColour();
  const image = await load(`data:image/svg+xml;charset=utf-8,${addressPart(toSvg(copy))}`);
  // The smallest limit wins. A 400px page at ratio 3 is drawn at 2, so 800px wide; a 1440px page
  // at ratio 1 is drawn at 0.75, so 1080px wide.
  const scale = Math.min(window.devicePixelRatio || 1, sharpest, widestPx / copy.width);
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(copy.width * scale);
  canvas.height = Math.round(copy.height * scale);
  const pen = canvas.getContext('2d');
  if (!pen) return null;
  pen.fillStyle = colour;
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.drawImage(image, 0, 0, canvas.width, canvas.height);
  return new Promise((drawn) => canvas.toBlob(drawn, 'image/jpeg', jpegQuality));
}
