import {
  type ChangeEvent,
  type ChangeEventHandler,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { changeBetween, movePlace, splice } from '~/composer/textChange';
import { hashOf } from '~/lib/text';

/** For so long after a letter, the user counts as typing. */
const typingMs = 1_000;
/** So long after a letter, its word counts as written. A phone's keyboard composes it until a blank follows. */
const composingMs = 3_000;

/**
 * What the user can undo and redo: only what they have done since others last changed the text. The browser keeps its older
 * steps, which no longer fit, and would put words into the text twice. It may undo several changes in one step, so what is
 * left to undo shows only in the text that comes back.
 */
class OwnHistory {
  /** All texts that the user has had since then, as hashes: one for each letter typed would take too much memory. */
  private texts: number[] = [];
  /** Which of them the box shows. */
  private place = 0;

  constructor(text: string) {
    this.begin(text);
  }

  /** Others have changed the text. */
  begin(text: string): void {
    this.texts = [hashOf(text)];
    this.place = 0;
  }

  allows(inputType: string): boolean {
    if (inputType === 'historyUndo') return this.place > 0;
    return inputType !== 'historyRedo' || this.place < this.texts.length - 1;
  }

  /** Returns whether the new text is the user's own, and not one that an older step has brought back. */
  note(inputType: string, text: string): boolean {
    const { texts, place } = this;
    const hash = hashOf(text);
    const isUndo = inputType === 'historyUndo';
    if (!isUndo && inputType !== 'historyRedo') {
      this.place = place + 1;
      texts.splice(this.place, texts.length, hash);
      return true;
    }
    const next = isUndo ? texts.lastIndexOf(hash, place - 1) : texts.indexOf(hash, place + 1);
    if (next >= 0) this.place = next;
    return texts.includes(hash);
  }
}

/** Shows a text, and puts the caret back between the same letters. */
function showText(box: HTMLTextAreaElement, text: string, isTyping: boolean): void {
  const { value: before, selectionStart, selectionEnd, selectionDirection } = box;
  box.value = text;
  // Some browsers would give the box the focus.
  if (document.activeElement !== box) return;
  const { from, to } = movePlace({ from: selectionStart, to: selectionEnd }, before, box.value, isTyping);
  box.setSelectionRange(from, to, selectionDirection);
}

/** A copy of a box that is behind. It has what was typed into the box, and also what the box lacks. */
function upToDate(box: HTMLTextAreaElement, before: string, value: string): HTMLTextAreaElement {
  const typed = changeBetween(before, box.value, box.selectionEnd);
  const place = movePlace(typed, before, value, true);
  const copy = box.cloneNode() as HTMLTextAreaElement;
  copy.value = splice(value, { ...place, words: typed.words });
  const caret = place.from + typed.words.length;
  copy.setSelectionRange(caret, caret);
  return copy;
}

/**
 * Shows a controlled text in a text box. React itself would move the caret to the end whenever others change the text, break the
 * word that an input method is composing, and end the browser's undo step after each letter. So it gets only the first text.
 */
export function useBoxText(
  box: RefObject<HTMLTextAreaElement | null>,
  value: string,
  onChange?: ChangeEventHandler<HTMLTextAreaElement>,
) {
  /** What the box shows. While a word is composed, it may be behind `value`. */
  const [shown, setShown] = useState(value);
  const [defaultValue] = useState(value);
  const lastValue = useRef(value);
  const [history] = useState(() => new OwnHistory(value));
  const composing = useRef(false);
  const typedAt = useRef(Number.NEGATIVE_INFINITY);

  const update = useEffectEvent(() => {
    const { current: element } = box;
    // What was sent or cleared takes the word along.
    composing.current &&= value !== '';
    if (!element || composing.current) return;
    // What the user can't delete comes back before the caret, and so does what they have just sent or cleared.
    const isBack = lastValue.current === value || element.value === '';
    lastValue.current = value;
    if (element.value === value) return;
    showText(element, value, !isBack && performance.now() - typedAt.current < typingMs);
    history.begin(element.value);
    setShown(element.value);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are read in the event
  // biome-ignore lint/nursery/useReactCompiler: what a box makes of a text shows only once it has it
  useLayoutEffect(() => update(), [value, shown]);

  useEffect(() => {
    const stopped = new AbortController();
    const { signal } = stopped;
    const endWord = () => {
      if (!composing.current) return;
      composing.current = false;
      // Some browsers tell of the last letters only after the word has ended. The next one may follow at once.
      setTimeout(() => flushSync(() => update()));
    };
    box.current?.addEventListener('compositionend', endWord, { signal });
    let timer: ReturnType<typeof setTimeout> | undefined;
    const onInput = (event: Event) => {
      const { current: element } = box;
      // Extensions send an event without a type.
      const type = event instanceof InputEvent ? event.inputType : '';
      if (element && !history.note(type, element.value)) {
        showText(element, lastValue.current, false);
        history.begin(element.value);
      }
      clearTimeout(timer);
      timer = setTimeout(endWord, composingMs);
    };
    box.current?.addEventListener('input', onInput, { signal });
    const onBeforeInput = (event: InputEvent) => history.allows(event.inputType) || event.preventDefault();
    box.current?.addEventListener('beforeinput', onBeforeInput, { signal });
    // What a key does to the text is the user's own doing. On a phone, it may come before the word has ended.
    const onPress = () => {
      typedAt.current = Number.NEGATIVE_INFINITY;
      endWord();
    };
    document.addEventListener('pointerdown', onPress, { signal, capture: true });
    return () => stopped.abort();
  }, [box, history]);

  return {
    shown,
    defaultValue,
    onChange(event: ChangeEvent<HTMLTextAreaElement>) {
      const { target, nativeEvent } = event;
      typedAt.current = performance.now();
      composing.current = nativeEvent instanceof InputEvent && nativeEvent.isComposing;
      if (shown !== value) event.target = upToDate(target, shown, value);
      const typed = target.value;
      onChange?.(event);
      // A single-line box has taken line breaks out.
      if (target.value !== typed) history.begin(target.value);
      setShown(target.value);
    },
  };
}
