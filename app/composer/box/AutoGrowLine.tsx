import type { ChangeEvent, ClipboardEvent, KeyboardEvent } from 'react';
import { withoutEnd } from '~/lib/text';
import { isTakenByInputMethod } from '~/shell/gestures/keyboard';
import { AutoGrow, type AutoGrowProps } from './AutoGrow';

interface AutoGrowLineProps extends Omit<AutoGrowProps, 'resizable'> {
  onEnter?: () => void;
}

/** Line breaks become blanks, except at the end of the box: a copied line may bring one. */
const joinLines = (text: string, isEnd = true) => (isEnd ? withoutEnd(text, '\r\n') : text).replace(/[\r\n]+/g, ' ');

/** Puts words in the place of the selection, as typing does: Undo takes them out again. */
const insert = (words: string) => document.execCommand('insertText', false, words);

/** Joins the lines of what came in another way than by a key or from the clipboard, keeping the caret's place. */
function keepOneLine(box: HTMLTextAreaElement): void {
  const line = joinLines(box.value);
  if (line === box.value) return;
  const { value, selectionStart } = box;
  const caret = joinLines(value.slice(0, selectionStart), selectionStart === value.length).length;
  box.value = line;
  box.setSelectionRange(caret, caret);
}

/** A text box without line breaks. A long text still wraps. */
export function AutoGrowLine({ maxRows = 4, onChange, onKeyDown, onEnter, ...rest }: AutoGrowLineProps) {
  const change = (event: ChangeEvent<HTMLTextAreaElement>) => {
    keepOneLine(event.target);
    onChange?.(event);
  };
  const press = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    onKeyDown?.(event);
    if (event.key !== 'Enter' || event.defaultPrevented || isTakenByInputMethod(event)) return;
    event.preventDefault();
    if (event.shiftKey) insert(' ');
    else onEnter?.();
  };
  const paste = (event: ClipboardEvent<HTMLTextAreaElement>) => {
    const { currentTarget: box, clipboardData } = event;
    const { value, selectionStart, selectionEnd } = box;
    const text = clipboardData.getData('text');
    const line = joinLines(text, selectionEnd === value.length);
    if (line === text) return;
    // Undo would also take out what was typed just before, unless the caret has moved since.
    box.select();
    box.setSelectionRange(selectionStart, selectionEnd);
    if (insert(line)) event.preventDefault();
  };
  return <AutoGrow {...rest} maxRows={maxRows} onChange={change} onKeyDown={press} onPaste={paste} />;
}
