import { useEffect, useState } from 'react';
import { storedFlag } from '~/lib/store';
import { useBarsHidden } from '~/shell/bars/bars';
import { isBubble } from '~/shell/bubble/bubble';

/** Whether the thread page shows its header. */
export const threadHeaderOpen = storedFlag('mivora.chat.threadHeaderOpen', true);

export interface HeaderState {
  /** The section bar shows, and the title and labels show in full. */
  open: boolean;
  /** The header shows although the app's bars are hidden. */
  peeking: boolean;
  toggle: () => void;
}

/** Whether the thread's header is open or folded. Only a toggle while there is room for it is remembered. */
export function useHeaderState(isTight: boolean): HeaderState {
  const barsHidden = useBarsHidden();
  const [preferred, setPreferred] = useState(threadHeaderOpen.get);
  const [peeking, setPeeking] = useState(false);
  // Where there is no room for the open header, it opens like that of a page with hidden bars: for a look.
  const isFolded = barsHidden || isTight;
  if (peeking && !isFolded) setPeeking(false);

  useEffect(() => {
    const fold = () => setPreferred(false);
    window.addEventListener('mivora:bars-back-by-scroll', fold);
    return () => window.removeEventListener('mivora:bars-back-by-scroll', fold);
  }, []);

  const toggle = () => {
    if (isFolded) return setPeeking(!peeking);
    setPreferred(!preferred);
    threadHeaderOpen.set(!preferred);
  };
  return { open: !isBubble() && (isFolded ? peeking : preferred), peeking, toggle };
}
