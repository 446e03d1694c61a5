import type { Store } from '~/lib/store';
import { isKeyboardUp } from '~/shell/gestures/keyboard';
import { swallowClickNear } from '~/shell/gestures/swallowClick';

/** The text boxes of composers. */
export const composerTextSelector = '.composer textarea';
/** While the user works in these, the composer that they belong to stays unfolded. */
const keepZone = '.composer, .box-pause, .popover, .sheet-wrap, [role="menu"], [role="dialog"]';

const clearAfterMs = 400;
const recheckAfterMs = 60;

const readWidth = () => window.visualViewport?.width ?? window.innerWidth;
const within = (target: EventTarget | null, selector: string) =>
  target instanceof Element && target.closest(selector) !== null;
const focusedBox = () => {
  const focused = document.activeElement;
  return focused instanceof HTMLTextAreaElement && focused.matches(composerTextSelector) ? focused : null;
};

/**
 * Follows whether the user is writing in a composer. That outlasts the focus itself: it ends only a moment after the
 * user has turned to something else, and never under a finger that is still down.
 */
export class BoxFocusTracker {
  private writing = false;
  private readonly pointers = new Set<number>();
  private clearTimer?: ReturnType<typeof setTimeout>;
  private recheckTimer?: ReturnType<typeof setTimeout>;
  /** The time to clear came while a finger was down. */
  private clearDeferred = false;
  /** A press began on the composer, but not in its box. */
  private chromePressed = false;
  /** The text box that the last press began in. */
  private pressedBox: HTMLElement | null = null;
  private keyboardUp = isKeyboardUp();
  private width = readWidth();
  private readonly listeners = new AbortController();

  constructor(private readonly flag: Store<boolean>) {
    const { signal } = this.listeners;
    const first = { signal, capture: true };
    document.addEventListener('focusin', (event) => this.entered(event.target), { signal });
    document.addEventListener('focusout', (event) => this.left(event), { signal });
    document.addEventListener('input', (event) => this.typed(event.target), { signal });
    document.addEventListener('pointerdown', (event) => this.pressed(event), first);
    document.addEventListener('mousedown', (event) => this.tapped(event), first);
    document.addEventListener('pointerup', (event) => this.released(event), first);
    document.addEventListener('pointercancel', (event) => this.released(event), first);
    window.visualViewport?.addEventListener('resize', () => this.resized(), { signal });
  }

  /** Counts the user as done writing at once. */
  clear(): void {
    clearTimeout(this.clearTimer);
    clearTimeout(this.recheckTimer);
    this.clearDeferred = false;
    this.writing = false;
    this.flag.set(false);
  }

  stop(): void {
    this.listeners.abort();
    this.clear();
  }

  private set(): void {
    clearTimeout(this.clearTimer);
    this.clearDeferred = false;
    this.writing = true;
    this.flag.set(true);
  }

  private clearSoon(): void {
    clearTimeout(this.clearTimer);
    this.clearDeferred = false;
    this.clearTimer = setTimeout(() => {
      if (focusedBox()) return;
      if (this.pointers.size) this.clearDeferred = true;
      else this.clear();
    }, clearAfterMs);
  }

  private entered(target: EventTarget | null): void {
    if (within(target, composerTextSelector)) {
      const byChrome = this.chromePressed && this.pointers.size > 0 && !this.flag.get();
      if (!byChrome) this.set();
    } else if (this.writing && !within(target, keepZone)) this.clearSoon();
  }

  private left({ target, relatedTarget }: FocusEvent): void {
    if (this.writing && within(target, keepZone) && !within(relatedTarget, keepZone)) this.clearSoon();
  }

  private typed(target: EventTarget | null): void {
    if (target === focusedBox() && !this.flag.get()) this.set();
  }

  private pressed({ pointerId, target }: PointerEvent): void {
    this.pressedBox = target instanceof Element ? target.closest<HTMLElement>(composerTextSelector) : null;
    const inBox = this.pressedBox !== null;
    this.pointers.add(pointerId);
    this.chromePressed = !inBox && within(target, '.composer');
    if (inBox) this.set();
    else if (this.writing && !within(target, keepZone)) this.clearSoon();
  }

  /** The composer unfolds with the press, so a finger's tap on the box may arrive at what now lies in its place. */
  private tapped(event: MouseEvent): void {
    const box = this.pressedBox;
    this.pressedBox = null;
    if (!box || event.target === box) return;
    event.preventDefault();
    box.focus();
    swallowClickNear(event.clientX, event.clientY);
  }

  private released({ pointerId }: PointerEvent): void {
    this.pointers.delete(pointerId);
    if (this.pointers.size) return;
    if (this.clearDeferred) this.clearSoon();
    if (!this.chromePressed) return;
    this.chromePressed = false;
    this.recheckTimer = setTimeout(() => {
      if (!this.flag.get() && focusedBox()) this.set();
    }, recheckAfterMs);
  }

  /** Closing the on-screen keyboard ends the writing; turning the phone does not. */
  private resized(): void {
    const wasUp = this.keyboardUp;
    const width = readWidth();
    const turned = Math.abs(width - this.width) > 1;
    this.width = width;
    this.keyboardUp = isKeyboardUp();
    const box = focusedBox();
    if (!wasUp || this.keyboardUp || turned || !box) return;
    box.blur();
    this.clear();
  }
}
