import { setImmersive } from '~/core/native/screen';
import { setAutoBlackHeld } from '~/core/native/surfaces/blackScreen';
import { readStored, writeStored } from '~/lib/storage';
import { createStore, useStore } from '~/lib/store';
import { isBubble } from '~/shell/bubble/bubble';
import { type BarsState, isHidden, rootClasses, settle } from './barsState';

const pinnedKey = 'mivora.fullScreen';
const lockedOutKey = 'mivora.fullScreenLockedOut';
const onScrollKey = 'mivora.fullScreenOnScroll';

const inBubble = isBubble();
const readLock = (key: string) => !inBubble && readStored(key) === '1';
const writeLock = (key: string, on: boolean) => writeStored(key, on ? '1' : '');

const bars = createStore<BarsState>({
  pinned: readLock(pinnedKey),
  lockedOut: readLock(lockedOutKey),
  hiddenByScroll: false,
  tuckable: false,
  questionUp: false,
  raised: 0,
  inBubble,
});

export const readBars = bars.get;
/** Tells of every change of the bars, once the page's styles know it. Returns an unsubscribe function. */
export const subscribeBars = bars.subscribe;

let blackHeld: boolean | undefined;

/** Tells the page's styles and the phone how the bars stand. */
export function applyBars(): void {
  const state = bars.get();
  const held = state.pinned || state.lockedOut;
  if (held !== blackHeld) setAutoBlackHeld(held);
  blackHeld = held;
  for (const [name, on] of Object.entries(rootClasses(state))) document.documentElement.classList.toggle(name, on);
}
// The first to hear of a change, so that everyone after it finds the classes in place.
bars.subscribe(applyBars);

/** Changes the bars in one step. The named operations below are for everyone but the rules of this folder. */
export const changeBars = (change: Partial<BarsState>) => bars.set((state) => settle({ ...state, ...change }));

export function setLockedOut(on: boolean): void {
  writeLock(lockedOutKey, on);
  changeBars({ lockedOut: on, ...(on && { hiddenByScroll: false, questionUp: false }) });
}

/** Locks full screen on, or leaves it. */
export function setPinned(on: boolean): void {
  if (on && readBars().lockedOut) setLockedOut(false);
  writeLock(pinnedKey, on);
  changeBars({ pinned: on, hiddenByScroll: false });
  setImmersive(on);
}

/** Unlocks full screen without leaving it. */
export function unpinKeepHidden(): void {
  setPinned(false);
  changeBars({ hiddenByScroll: true });
}

export function enterFullScreen(): void {
  if (readBars().lockedOut) setLockedOut(false);
  changeBars({ hiddenByScroll: true, tuckable: false });
}

/** Ends a fold, and leaves full screen alone that the user has locked on. */
export const unfoldBars = () => changeBars({ hiddenByScroll: false });

/** Brings the bars back, whatever hides them. */
export function showBars(): void {
  if (readBars().pinned) setPinned(false);
  else changeBars({ hiddenByScroll: false, questionUp: false });
}

/** Whether scrolling down through a page folds its bars away. */
export const fullScreenOnScroll = () => readStored(onScrollKey) !== '0';

export function setFullScreenOnScroll(on: boolean): void {
  writeStored(onScrollKey, on ? '1' : '0');
  if (!on) unfoldBars();
}

export const useBarsHidden = () => useStore(bars, isHidden);
export const usePinned = () => useStore(bars, ({ pinned }) => pinned);
export const useLockedOut = () => useStore(bars, ({ lockedOut }) => lockedOut);
