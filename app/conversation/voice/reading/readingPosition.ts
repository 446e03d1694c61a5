import type { Id } from '~/lib/data/fields';
import { boxIfDrawn } from '~/lib/dom/layout';
import { messageSentences } from './sentences';

/** A sentence of the reply being read, or of another spoken reply. */
export type ReadingPosition =
  { kind: 'live'; session: string; sentence: number } | { kind: 'row'; id: Id; sentence: number };

/** Fractions of a text's width at which a line is searched for a letter. */
const probes = [0.3, 0.5, 0.15, 0.7];
const prefixLength = 24;

/** Texts are compared without blanks, as that of an element has none where its lines break. */
const withoutBlanks = (text: string) => text.replace(/\s+/g, '');

/** The visible element nearest to a horizontal line on the screen. */
function nearest(elements: Iterable<HTMLElement>, y: number): HTMLElement | undefined {
  let best: { element: HTMLElement; distance: number } | undefined;
  for (const element of elements) {
    const box = boxIfDrawn(element);
    if (!box || box.bottom < 0 || box.top > innerHeight) continue;
    const distance = Math.max(0, box.top - y, y - box.bottom);
    if (!best || distance < best.distance) best = { element, distance };
  }
  return best?.element;
}

/** How many characters of an element's text come before a line on the screen. Blanks don't count. */
function offsetAt(element: HTMLElement, y: number): number {
  const { left, width, top, bottom } = element.getBoundingClientRect();
  const line = Math.max(top + 1, Math.min(bottom - 1, y));
  for (const probe of probes) {
    const range = document.caretRangeFromPoint?.(left + width * probe, line);
    if (!range || !element.contains(range.startContainer)) continue;
    range.setStart(element, 0);
    return withoutBlanks(range.toString()).length;
  }
  return 0;
}

/** The last sentence that starts before an offset in a text without blanks. One that starts there is on the next line. */
function sentenceAtOffset(text: string, sentences: string[], offset: number): number {
  let found = 0;
  let from = 0;
  for (const [index, sentence] of sentences.entries()) {
    const prefix = withoutBlanks(sentence.trim().slice(0, prefixLength));
    const start = prefix ? text.indexOf(prefix, from) : -1;
    if (start >= offset) break;
    if (start < 0) continue;
    found = index;
    from = start + prefix.length;
  }
  return found;
}

/** The spoken sentence at a height on the screen; null when no spoken text is visible. */
export async function readingPosition(thread: string, y = innerHeight / 2): Promise<ReadingPosition | null> {
  const text = nearest(document.querySelectorAll<HTMLElement>('.live-text[data-session], .line-text[data-rid]'), y);
  if (!text) return null;
  const marked = text.querySelectorAll<HTMLElement>('.sentence[data-i]');
  const shown = Number(nearest(marked, y)?.dataset.i ?? 0);
  const { session, rid } = text.dataset;
  if (session !== undefined) return { kind: 'live', session, sentence: shown };
  // An attribute is always text, but most servers number their replies.
  const id = Number(rid) || (rid ?? '');
  if (marked.length) return { kind: 'row', id, sentence: shown };
  const offset = offsetAt(text, y);
  const sentences = await messageSentences(thread, id).catch(() => []);
  return { kind: 'row', id, sentence: sentenceAtOffset(withoutBlanks(text.textContent), sentences, offset) };
}
