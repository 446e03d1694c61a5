import type { RefObject } from 'react';

const openClasses = ['box-focus', 'answer-focus', 'mic-open', 'clip-recording'];

/**
 * The player under the composer gives way when the box opens. The footer's `--box-open-min` is the height that the two
 * had before, so that the footer doesn't shrink and move the conversation.
 */
function trackClosedHeight(slot: HTMLElement, composer: HTMLElement, footer: HTMLElement): () => void {
  const sizes = new ResizeObserver(() => {
    const { classList } = document.documentElement;
    if (openClasses.some((name) => classList.contains(name))) return;
    const heights = [slot.offsetHeight, classList.contains('composer-fold') ? composer.offsetHeight : 0];
    const gap = Number.parseFloat(getComputedStyle(footer).rowGap) || 0;
    const total = heights.reduce((sum, height) => sum + height, gap);
    footer.style.setProperty('--box-open-min', heights.includes(0) ? null : `${total}px`);
  });
  sizes.observe(slot);
  sizes.observe(composer);
  return () => {
    sizes.disconnect();
    footer.style.removeProperty('--box-open-min');
  };
}

interface ReplaySlotProps {
  composer: RefObject<HTMLElement | null>;
  /** Gets the element, for `ReplayBelowContext`. */
  onSlot?: (slot: HTMLElement | null) => void;
}

/** The empty element under the composer into which the speech bar and the speed offer render. */
export function ReplaySlot({ composer, onSlot }: ReplaySlotProps) {
  const attach = (slot: HTMLDivElement) => {
    const footer = slot.parentElement;
    const stop = composer.current && footer && trackClosedHeight(slot, composer.current, footer);
    onSlot?.(slot);
    return () => {
      stop?.();
      onSlot?.(null);
    };
  };
  return <div ref={attach} className="replay-below" />;
}
