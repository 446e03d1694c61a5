import { viewportHeight } from '~/lib/dom/layout';
import { columnOf } from '~/shell/threadColumn';
import { composerHeight, dropComposerHeightPreview } from './composerHeight';
import { type BoxSpace, fitBox, heightThatFits } from './fitBox';

const px = (length: string) => Number.parseFloat(length) || 0;

/** The height of one line of a text box, and that of the padding and borders around its lines. */
export function readLines(box: HTMLElement): { line: number; frame: number } {
  const style = getComputedStyle(box);
  const border = px(style.borderTopWidth) + px(style.borderBottomWidth);
  return {
    line: px(style.lineHeight) || 1.45 * px(style.fontSize),
    frame: px(style.paddingTop) + px(style.paddingBottom) + border,
  };
}

function readSpace(box: HTMLElement): BoxSpace {
  const viewport = viewportHeight();
  return { ...readLines(box), viewport, room: columnOf(box)?.room(box) ?? viewport };
}

/** The height that the whole text needs. */
function readContentHeight(box: HTMLElement): number {
  box.style.height = 'auto';
  return box.scrollHeight + box.offsetHeight - box.clientHeight;
}

export interface BoxRows {
  rows: number;
  maxRows: number;
  /** The box takes the height that the user chose for the composer. */
  resizable: boolean;
}

/** Sets a text box's height from its text, its limits and the space around it. Returns the box's width. */
export function measureBox(box: HTMLTextAreaElement, { rows, maxRows, resizable }: BoxRows): number {
  if (!box.isConnected) return 0;
  if (resizable && !box.value) dropComposerHeightPreview();
  const chosen = resizable ? composerHeight.get() : null;
  const micOpen = resizable && document.documentElement.classList.contains('mic-open');

  const space = readSpace(box);
  const fixed = chosen === null ? null : heightThatFits(chosen, space);
  // The style sheet limits an automatic height, and any height in a folded composer.
  box.toggleAttribute('data-sized', fixed !== null);
  const styleMax = px(getComputedStyle(box).maxHeight) || Number.POSITIVE_INFINITY;
  // Measuring collapses the box. Holding its parent's height keeps the conversation's scroll position.
  const parent = box.parentElement as HTMLElement;
  parent.style.minHeight = `${parent.offsetHeight}px`;
  const content = readContentHeight(box);
  const { width } = box.getBoundingClientRect();
  const fit = fitBox(content, { rows, maxRows, styleMax, fixed, micOpen }, space);
  box.style.height = `${fit.height}px`;
  parent.style.minHeight = '';

  box.style.overflowY = fit.scrolls ? 'auto' : 'hidden';
  box.toggleAttribute('data-scrolls', fit.scrolls);
  box.dataset.rows = String(fit.lines);
  const isFocused = document.activeElement === box;
  const writesAtEnd = isFocused && box.selectionEnd === box.value.length;
  const isFolded = styleMax < 2 * space.line;
  if (writesAtEnd || (micOpen && !isFocused)) box.scrollTop = box.scrollHeight;
  else if (isFolded) box.scrollTop = 0;
  return width;
}
