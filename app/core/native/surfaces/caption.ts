import * as v from 'valibot';
import { callParsed, listen, mirror, registerNativePlugin } from '~/core/device/bridge';
import { field, flag, text } from '~/lib/data/fields';

const captionLength = 110;
const wordLength = 20;

/** Where the visible tail of a text starts: at a word boundary, unless the first word is very long. */
function tailStart(words: string): number {
  if (words.length <= captionLength) return 0;
  const cut = words.length - captionLength;
  const blank = words.slice(cut, cut + wordLength).search(/\s/);
  return blank < 0 ? cut : cut + blank + 1;
}

function captionTail(words: string): string {
  const start = tailStart(words);
  return start ? `…${words.slice(start)}` : words;
}

/** Maps a tap on the caption to an offset in the full text; the end if the caption has since changed. */
export function captionCaretOf(words: string, shown: string, offset: number): number {
  if (captionTail(words) !== shown || !Number.isFinite(offset) || offset < 0) return words.length;
  const start = tailStart(words);
  const inTail = start ? Math.max(0, offset - 1) : offset;
  return Math.min(words.length, start + inTail);
}

interface CaptionPlugin {
  caption(caption: { text: string; count: number }): Promise<unknown>;
  edit(request: { text: string; caret: number }): Promise<unknown>;
  choices(choices: { items: string[] }): Promise<unknown>;
}

const plugin = registerNativePlugin<CaptionPlugin>('Screen');

let caption = { text: '', count: 0 };
const mirrorCaption = mirror((shown: typeof caption) => plugin.caption(shown));

/** Shows the end of what is being written or said on the shell's own line. */
export function setNativeCaption(words: string): void {
  const tail = captionTail(words);
  caption = { text: tail, count: tail ? caption.count : 0 };
  mirrorCaption(caption);
}

/** The seconds left before that text is sent by itself, 0 for none. */
export function setNativeCaptionCount(seconds: number): void {
  caption = { ...caption, count: Math.max(0, Math.round(seconds)) };
  mirrorCaption(caption);
}

/** Opens a text for editing in the caption. False when the shell did not take it. */
export const editCaption = (words: string, caret: number) =>
  callParsed(false, field('editing', flag), () => plugin.edit({ text: words, caret }));

const edit = v.object({ text, send: flag, done: flag });
const tap = v.object({ text, offset: v.fallback(v.number(), -1) });

/** The user's edits in the caption: `send` asks to send the text, `done` ends editing. */
export const onCaptionEdit = (listener: (words: string, send: boolean, done: boolean) => void) =>
  listen('Screen', 'captionEdit', edit, (edited) => listener(edited.text, edited.send, edited.done));

/** A tap on the caption: the text that it showed, and the place in it, -1 when unknown. */
export const onCaptionTap = (listener: (shown: string, offset: number) => void) =>
  listen('Screen', 'captionTap', tap, (tapped) => listener(tapped.text, tapped.offset));

const mirrorChoices = mirror((items: string[]) => plugin.choices({ items }));

let shownFor: unknown;

/**
 * Shows tappable answers in the shell. The owner identifies the screen, so that a screen only clears its own choices.
 */
export function setNativeChoices(items: string[], owner: unknown): void {
  if (!items.length && owner !== shownFor) return;
  shownFor = items.length ? owner : undefined;
  mirrorChoices(items);
}

const choice = v.object({ index: v.number(), text: v.string() });

export const onChoiceTap = (listener: (index: number, text: string) => void) =>
  listen('Screen', 'choiceTap', choice, (tapped) => listener(tapped.index, tapped.text));
