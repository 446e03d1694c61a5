import { capturePointer, isMainPress, slop, type Travel, travelOf } from '~/shell/gestures/press';
import { countSeekPress } from './seekDragging';

/** A drag must go this much more sideways than up or down. */
const sidewaysLock = 1.5;
/** A press this close to the line counts, from half of it above to the whole below. */
const bandPx = 44;
const clickAfterDragMs = 500;

/** Controls on the drag surface that handle their own presses. */
const ownPresses = '[data-no-seek], [role="slider"], input, textarea, select, a[href]';

/** Whether a press on a surface has become a drag along the line, or belongs to the surface's own scrolling. */
function seekClaim({ dx, dy }: Travel): 'seek' | 'leave' | undefined {
  const [across, along] = [Math.abs(dy), Math.abs(dx)];
  if (across > slop && across >= along) return 'leave';
  return along > slop && along > sidewaysLock * across ? 'seek' : undefined;
}

interface SeekDeps {
  line: HTMLElement;
  /** Starts dragging on pointer down, for a surface that has no other gesture. */
  atOnce: boolean;
  /** A handle at which a drag may begin at any height. */
  grab: () => Element | null | undefined;
  isOpen: () => boolean;
  onMove: (x: number) => void;
  onEnd: (x: number) => void;
  onCancel: () => void;
}

/** Whether a press on a surface may be meant for its line. */
function isNearLine({ target, clientY }: PointerEvent, area: Element, { line, grab }: SeekDeps): boolean {
  const pressed = target as Element;
  const { top } = line.getBoundingClientRect();
  const inBand = clientY >= top - bandPx / 2 && clientY <= top + bandPx;
  if (!inBand && !grab()?.contains(pressed)) return false;
  const owner = pressed.closest(ownPresses);
  return !owner || owner === line || !area.contains(owner);
}

/** Lets a line be dragged anywhere on an area around it. Returns an unsubscribe function. */
export function followSeek(area: HTMLElement, deps: SeekDeps): () => void {
  const stopped = new AbortController();
  let press: PointerEvent | undefined;
  let dragging = false;
  let noClickUntil = 0;

  const start = (event: PointerEvent) => {
    dragging = true;
    capturePointer(area, event.pointerId);
    deps.onMove(event.clientX);
  };
  const release = () => {
    const dragged = dragging;
    if (press) countSeekPress(-1);
    press = undefined;
    dragging = false;
    return dragged;
  };
  const cancel = () => {
    if (release()) deps.onCancel();
  };

  const onDown = (event: PointerEvent) => {
    if (press || !deps.isOpen() || !isMainPress(event)) return;
    if (!deps.atOnce && !isNearLine(event, area, deps)) return;
    press = event;
    countSeekPress(1);
    if (!deps.atOnce) return;
    event.preventDefault();
    start(event);
  };
  const onMove = (event: PointerEvent) => {
    if (press?.pointerId !== event.pointerId) return;
    if (dragging) {
      event.preventDefault();
      deps.onMove(event.clientX);
      return;
    }
    const claim = seekClaim(travelOf(press, event));
    if (claim === 'seek') start(event);
    if (claim === 'leave') release();
  };
  const onUp = (event: PointerEvent) => {
    if (press?.pointerId !== event.pointerId || !release()) return;
    noClickUntil = event.timeStamp + clickAfterDragMs;
    deps.onEnd(event.clientX);
  };
  const onCancel = (event: PointerEvent) => {
    if (press?.pointerId === event.pointerId) cancel();
  };
  const onClick = (event: MouseEvent) => {
    if (event.timeStamp >= noClickUntil) return;
    noClickUntil = 0;
    event.preventDefault();
    event.stopPropagation();
  };
  const { signal } = stopped;
  area.addEventListener('pointerdown', onDown, { signal });
  area.addEventListener('pointermove', onMove, { signal });
  area.addEventListener('pointerup', onUp, { signal });
  area.addEventListener('pointercancel', onCancel, { signal });
  // A mouse that leaves before the drag begins is released elsewhere, unseen.
  area.addEventListener('pointerleave', (event) => dragging || onCancel(event), { signal });
  area.addEventListener('click', onClick, { signal, capture: true });

  return () => {
    stopped.abort();
    cancel();
  };
}
