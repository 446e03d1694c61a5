import { flushSync } from 'react-dom';

/** React notices a change only when the value is set past its own wrapper on the element. */
const setValue = Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set;

/** Changes a box's text as typing does, and renders at once. */
export function typeInto(box: HTMLTextAreaElement, text: string): void {
  setValue?.call(box, text);
  flushSync(() => box.dispatchEvent(new InputEvent('input', { bubbles: true })));
}
