import { useLayoutEffect } from 'react';
import * as v from 'valibot';
import { text, validEntries } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { storedStore } from '~/lib/store';

const placesMax = 100;
const quoteLength = 80;
/** Nearer to the top than this, there is nothing to remember. */
const topPx = 4;

const readingPlace = v.object({
  line: v.number(),
  /** The start of the block's text, which finds it again after an edit. */
  quote: text,
  /** The block's top below the scroll area's, in pixels. */
  off: v.number(),
  /** When it was saved, in ms. */
  t: v.number(),
});

/** Where the user stopped in a document. */
export type ReadingPlace = v.InferOutput<typeof readingPlace>;

const places = storedStore('mivora.reading-places', validEntries(readingPlace), {});

export const docPlaceKey = (path: string) => `doc:${path}`;
export const notePlaceKey = (path: string, at = 0) => `note:${path}#${at}`;

const quoteOf = (block: HTMLElement) => block.textContent.replace(/\s+/g, ' ').trim().slice(0, quoteLength);

/** The first block in view. */
const topBlockIn = (area: HTMLElement) => {
  const { top } = area.getBoundingClientRect();
  return blocksIn(area).find((each) => each.getBoundingClientRect().bottom > top + 1);
};

/** The source line of the first block in view. */
export function topLineIn(area: HTMLElement | null): number | undefined {
  const block = area && topBlockIn(area);
  return block ? lineOf(block) : undefined;
}

const placeOf = (area: HTMLElement, block: HTMLElement): ReadingPlace => ({
  line: lineOf(block),
  quote: quoteOf(block),
  off: Math.round(offsetIn(area, block)),
  t: Date.now(),
});

/** The place that a scroll area shows now; null at its top. */
function placeIn(area: HTMLElement): ReadingPlace | null {
  const block = area.scrollTop < topPx ? undefined : topBlockIn(area);
  return block ? placeOf(area, block) : null;
}

/**
 * The places of the blocks in view; none at the very top of the text. The block that may begin above the view comes last:
 * what changes in it moves all below.
 */
export function placesInView(area: HTMLElement): ReadingPlace[] {
  const top = placeIn(area);
  if (!top) return [];
  const { height } = area.getBoundingClientRect();
  const begins = blocksIn(area).filter((block) => {
    const offset = offsetIn(area, block);
    return offset >= 0 && offset < height;
  });
  return [...begins.map((block) => placeOf(area, block)), top];
}

/** Brings the first block back to its place that can't be mistaken for another one in the text as it is now. */
export function returnToPlaces(area: HTMLElement, before: ReadingPlace[]): void {
  const quotes = blocksIn(area).map(quoteOf);
  const isClear = ({ quote }: ReadingPlace) => quotes.filter((one) => one === quote).length === 1;
  const place = before.find(isClear) ?? before.at(-1);
  if (place) scrollToPlace(area, place);
}

/** Remembers a document's place, or forgets it with null. Only the newest places are kept. */
function savePlace(key: string, place: ReadingPlace | null): void {
  places.set((all) => {
    const others = Object.entries(all).filter(([other]) => other !== key);
    const entries = place ? [[key, place] as const, ...others] : others;
    return Object.fromEntries(entries.toSorted(([, one], [, other]) => other.t - one.t).slice(0, placesMax));
  });
}

/** Scrolls so that the remembered block sits where it sat. */
function scrollToPlace(area: HTMLElement, place: ReadingPlace): void {
  const blocks = blocksIn(area);
  const quoted = place.quote ? blocks.filter((block) => quoteOf(block) === place.quote) : [];
  // A text may stand more than once; the block that is also on the remembered line is the right one.
  const block =
    quoted.find((each) => lineOf(each) === place.line) ??
    quoted[0] ??
    blocks.findLast((each) => lineOf(each) <= place.line);
  if (!block) return;
  // One that has become shorter could end above the view.
  const off = place.off + block.offsetHeight > 0 ? place.off : 0;
  area.scrollBy({ top: offsetIn(area, block) - off, behavior: 'instant' });
}

/** The blocks of a document in page order; each carries the source line where it starts as `data-line`. */
export const blocksIn = (area: HTMLElement) => [...area.querySelectorAll<HTMLElement>('[data-line]')];

export const lineOf = (block: HTMLElement) => Number(block.dataset.line);

/** How far a block's top is below the top of its scroll area, in pixels. */
export const offsetIn = (area: HTMLElement, block: HTMLElement) =>
  block.getBoundingClientRect().top - area.getBoundingClientRect().top;

const saveDelayMs = 400;

function keepPlace(area: HTMLElement, key: string): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const save = () => {
    timer = undefined;
    savePlace(key, placeIn(area));
  };
  const onScroll = () => {
    clearTimeout(timer);
    timer = setTimeout(save, saveDelayMs);
  };
  const place = own(places.get(), key);
  if (place) scrollToPlace(area, place);
  area.addEventListener('scroll', onScroll, { passive: true });
  return () => {
    area.removeEventListener('scroll', onScroll);
    clearTimeout(timer);
    if (timer) save();
  };
}

/** Brings the user back to where they stopped in a document, once it is loaded, and remembers where they go. */
export function useReadingPlace(area: HTMLElement | null, key: string, loadedDocument: unknown): void {
  const ready = Boolean(key && loadedDocument);
  useLayoutEffect(() => (area && ready ? keepPlace(area, key) : undefined), [area, key, ready]);
}
