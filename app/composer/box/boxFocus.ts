import { fedStore } from '~/lib/async/whileUsed';
import { createStore, useStore } from '~/lib/store';
import { isKeyboardUp } from '~/shell/gestures/keyboard';
import { swallowClickNear } from '~/shell/gestures/swallowClick';
import { pageSelector } from '~/shell/pageSelectors';

const { composer, composerText: composerTextSelector, keepsComposerOpen } = pageSelector;

const clearAfterMs = 400;
const recheckAfterMs = 60;
/** A second click on a word comes within this time. */
const nextClickMs = 350;

const readWidth = () => window.visualViewport?.width ?? window.innerWidth;
const within = (target: EventTarget | null, selector: string) =>
  target instanceof Element && target.closest(selector) !== null;
const focusedBox = () => {
  const focused = document.activeElement;
  return focused instanceof HTMLTextAreaElement && focused.matches(composerTextSelector) ? focused : null;
};

/** The composer was unfolded before the user began to write, and nothing has been typed yet. */
const wasUnfolded = createStore(false);

/**
 * Tracks whether the user is writing in a composer. That lasts longer than the focus: it ends a moment after the user
 * has moved on, and not while a pointer is down, because folding the composer would move things under the finger.
 */
class BoxFocusTracker {
  private writing = false;
  private readonly pointers = new Set<number>();
  private clearTimer?: ReturnType<typeof setTimeout>;
  private recheckTimer?: ReturnType<typeof setTimeout>;
  /** The clear timer fired while a pointer was down. */
  private clearDeferred = false;
  /** A press began that unfolds the composer only so long after its release, if the box has the focus then. */
  private unfoldsAfterMs = 0;
  /** The text box that the last press began in. */
  private pressedBox: HTMLTextAreaElement | null = null;
  /** When a dictation ended whose words the user reads, whatever has the focus; infinite while there is none. */
  private readsSince = Number.POSITIVE_INFINITY;
  /** When the last press began, if it was outside the composer. */
  private pressedAwayAt = 0;
  private keyboardUp = isKeyboardUp();
  private width = readWidth();
  private readonly listeners = new AbortController();

  constructor(private readonly onChange: (writing: boolean) => void) {
    const { signal } = this.listeners;
    const capture = { signal, capture: true };
    document.addEventListener('focusin', (event) => this.onFocusIn(event.target), { signal });
    document.addEventListener('focusout', (event) => this.onFocusOut(event), { signal });
    document.addEventListener('input', (event) => this.onInput(event.target), { signal });
    document.addEventListener('pointerdown', (event) => this.onPointerDown(event), capture);
    document.addEventListener('mousedown', (event) => this.onMouseDown(event), capture);
    document.addEventListener('pointerup', (event) => this.onPointerUp(event), capture);
    document.addEventListener('pointercancel', (event) => this.onPointerUp(event), capture);
    document.addEventListener('keydown', (event) => this.onKeyDown(event), capture);
    window.visualViewport?.addEventListener('resize', () => this.onResize(), { signal });
  }

  /** Keeps the writing state until the next tap elsewhere. The one that closed the microphone has begun before. */
  read(): void {
    this.readsSince = performance.now();
    this.set(true);
  }

  /** Ends the writing state at once. */
  clear(): void {
    clearTimeout(this.clearTimer);
    clearTimeout(this.recheckTimer);
    this.clearDeferred = false;
    this.readsSince = Number.POSITIVE_INFINITY;
    this.writing = false;
    this.onChange(false);
  }

  stop(): void {
    this.listeners.abort();
    this.clear();
  }

  private set(isUnfolded = document.documentElement.classList.contains('mic-open')): void {
    if (!this.writing) wasUnfolded.set(isUnfolded);
    clearTimeout(this.clearTimer);
    this.clearDeferred = false;
    this.writing = true;
    this.onChange(true);
  }

  private clearSoon(): void {
    if (this.readsSince < Number.POSITIVE_INFINITY) return;
    clearTimeout(this.clearTimer);
    this.clearDeferred = false;
    this.clearTimer = setTimeout(() => {
      // An overlay that closes gives the focus back to the key that opened it.
      if (within(document.activeElement, keepsComposerOpen)) return;
      if (this.pointers.size) this.clearDeferred = true;
      else this.clear();
    }, clearAfterMs);
  }

  private onFocusIn(target: EventTarget | null): void {
    if (within(target, composerTextSelector)) {
      const isLater = this.unfoldsAfterMs > 0 && this.pointers.size > 0 && !this.writing;
      if (!isLater) this.set();
    } else if (this.writing && !within(target, keepsComposerOpen)) this.clearSoon();
  }

  private onFocusOut({ target, relatedTarget }: FocusEvent): void {
    if (within(target, keepsComposerOpen) && !within(relatedTarget, keepsComposerOpen)) this.clearSoon();
  }

  private onInput(target: EventTarget | null): void {
    if (target !== focusedBox()) return;
    if (!this.writing) this.set();
    wasUnfolded.set(false);
  }

  private onPointerDown({ pointerId, pointerType, target, timeStamp }: PointerEvent): void {
    const box = target instanceof Element ? target.closest<HTMLTextAreaElement>(composerTextSelector) : null;
    this.pressedBox = box;
    this.pointers.add(pointerId);
    clearTimeout(this.recheckTimer);
    // A mouse may select words, which must not move meanwhile.
    const selects = pointerType === 'mouse' && !this.writing && !!box?.value;
    this.unfoldsAfterMs = selects ? nextClickMs : !box && within(target, composer) ? recheckAfterMs : 0;
    const isAway = !within(target, keepsComposerOpen);
    this.pressedAwayAt = isAway ? timeStamp : 0;
    if (box && !selects) this.set();
    else if (this.writing && isAway) this.clearSoon();
  }

  /** With a keyboard, the focus tells whether the user is still in the composer. */
  private onKeyDown({ timeStamp }: KeyboardEvent): void {
    if (timeStamp > this.readsSince) this.readsSince = Number.POSITIVE_INFINITY;
  }

  /** A touch unfolds the composer, so its mouse events may hit whatever has moved under the finger. */
  private onMouseDown(event: MouseEvent): void {
    const box = this.pressedBox;
    this.pressedBox = null;
    if (!box || event.target === box) return;
    event.preventDefault();
    box.focus();
    swallowClickNear(event.clientX, event.clientY);
  }

  private onPointerUp({ pointerId, type }: PointerEvent): void {
    this.pointers.delete(pointerId);
    // A touch that scrolls the page ends with `pointercancel`.
    if (type === 'pointerup' && this.pressedAwayAt > this.readsSince) {
      this.readsSince = Number.POSITIVE_INFINITY;
      this.clearSoon();
    }
    if (this.pointers.size) return;
    if (this.clearDeferred) this.clearSoon();
    if (!this.unfoldsAfterMs) return;
    this.recheckTimer = setTimeout(() => {
      if (!this.writing && focusedBox()) this.set();
    }, this.unfoldsAfterMs);
    this.unfoldsAfterMs = 0;
  }

  /** Closing the on-screen keyboard ends the writing state; rotating the phone does not. */
  private onResize(): void {
    const wasUp = this.keyboardUp;
    const width = readWidth();
    const rotated = Math.abs(width - this.width) > 1;
    this.width = width;
    this.keyboardUp = isKeyboardUp();
    const box = focusedBox();
    if (!wasUp || this.keyboardUp || rotated || !box) return;
    box.blur();
    this.clear();
  }
}

const boxFocused = createStore(false);
let tracker: BoxFocusTracker | undefined;

function setBoxFocus(on: boolean): void {
  const { classList } = document.documentElement;
  classList.toggle('box-focus', on);
  // After a send the user may go on writing.
  if (!on && !focusedBox()) classList.remove('composing');
  boxFocused.set(on);
}

const trackedFocus = fedStore(boxFocused, () => {
  const started = new BoxFocusTracker(setBoxFocus);
  tracker = started;
  return () => {
    started.stop();
    tracker = undefined;
  };
});

/** Whether the user is writing in a composer. */
export const useBoxFocus = (): boolean => useStore(trackedFocus);

/**
 * Whether the line under the composer takes a row. In an unfolded composer that row would move the keys between a press and its
 * release, or the text between two clicks on a word. So it comes with the first letter.
 */
export const useHintRow = (): boolean => !useStore(wasUnfolded);

/** Keeps the composer open after a dictation, until the user has sent the words or turned to something else. */
export const keepDictatedOpen = (): void => tracker?.read();

/** Folds the composer at once, as after a send. */
export const clearBoxFocus = (): void => tracker?.clear();
