import { useEffect, useEffectEvent, useState } from 'react';

/** An embedded player that navigated has history entries of its own, and going back one of them tells the page nothing. */
const popTimeoutMs = 1_000;

/**
 * Gives the viewer a history entry, so that the browser's back button closes only the viewer. Returns the function that
 * closes it from inside, which goes back so that no entry is left behind.
 */
export function useHistoryClose(onClose: () => void): () => void {
  const [leaving, setLeaving] = useState(false);
  const close = useEffectEvent(onClose);

  useEffect(() => {
    // A viewer that was replaced or unmounted by its owner has left its entry: take that one over.
    if (!history.state?.imageViewer) history.pushState({ ...history.state, imageViewer: true }, '');
    const onPop = () => close();
    window.addEventListener('popstate', onPop);
    return () => window.removeEventListener('popstate', onPop);
  }, []);

  // Going back from an effect makes it happen once, however often the user taps.
  useEffect(() => {
    if (!leaving) return;
    history.back();
    const timer = setTimeout(() => close(), popTimeoutMs);
    return () => clearTimeout(timer);
  }, [leaving]);

  return () => setLeaving(true);
}
