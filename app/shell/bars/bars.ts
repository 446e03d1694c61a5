import { isNative } from '~/core/device/bridge';
import { setImmersive } from '~/core/native/screen';
import { setAutoBlackHeld } from '~/core/native/surfaces/blackScreen';
import { onPageVisibility } from '~/lib/dom/visibility';
import { readStored, writeStored } from '~/lib/storage';
import { createStore, useStore } from '~/lib/store';
import { isBubble } from '~/shell/bubble/bubble';
import { type BarsState, isHidden, rootClasses, settle } from './barsState';
import { moments } from './moments';
import './bars.css';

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
/** Notifies after each change, when the root's classes are already updated. Returns an unsubscribe function. */
export const subscribeBars = bars.subscribe;

let blackHeld: boolean | undefined;

/**
 * Applies a state to the root element's classes and to the phone's automatic black screen. A bubble leaves that to the app,
 * whose locks it doesn't read.
 */
function applyBars(state: BarsState): void {
  const held = state.pinned || state.lockedOut;
  if (held !== blackHeld && !inBubble) setAutoBlackHeld(held);
  blackHeld = held;
  for (const [name, on] of Object.entries(rootClasses(state))) document.documentElement.classList.toggle(name, on);
}

/** Applies the stored locks; called before the first paint. Returns a cleanup function. */
export function startBars(): () => void {
  const restoreImmersive = () => readBars().pinned && setImmersive(true);
  document.documentElement.classList.toggle('has-screen-off-key', isNative() && !inBubble);
  applyBars(readBars());
  restoreImmersive();
  // The phone shows its system bars again whenever the app leaves the screen.
  return onPageVisibility((visible) => visible && restoreImmersive());
}

/** Changes the bars' state in one step. Outside this folder, use the named operations below. */
export function changeBars(change: Partial<BarsState>): void {
  const next = settle({ ...readBars(), ...change });
  moments.barsChange = performance.now();
  // First, so that subscribers find the classes in place.
  applyBars(next);
  bars.set(next);
}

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

/** Unfolds the bars, unless full screen is locked on. */
export const unfoldBars = () => changeBars({ hiddenByScroll: false });

/** Brings the bars back, whatever hides them. */
export function showBars(): void {
  if (readBars().pinned) setPinned(false);
  else changeBars({ hiddenByScroll: false, questionUp: false });
}

/** Whether scrolling down through a page folds its bars away. */
export const fullScreenOnScroll = () => !readBars().lockedOut && readStored(onScrollKey) !== '0';

export function setFullScreenOnScroll(on: boolean): void {
  writeStored(onScrollKey, on ? '1' : '0');
  if (on) setLockedOut(false);
  else unfoldBars();
}

export const useBarsHidden = () => useStore(bars, isHidden);
export const usePinned = () => useStore(bars, ({ pinned }) => pinned);
export const useLockedOut = () => useStore(bars, ({ lockedOut }) => lockedOut);
export const useFullScreenOnScroll = () => useStore(bars, () => fullScreenOnScroll());
