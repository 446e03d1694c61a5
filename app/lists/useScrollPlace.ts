import { useLayoutEffect } from 'react';
import { useLocation } from 'react-router';

/** How far each page was scrolled, by its entry in the history. */
const scrollPlaces = new Map<string, number>();

/** Opens a page at its top, and on the way back from a conversation where it was left. */
export function useScrollPlace(): void {
  const { key } = useLocation();
  useLayoutEffect(() => {
    window.scrollTo({ top: scrollPlaces.get(key) ?? 0, behavior: 'instant' });
    const remember = () => scrollPlaces.set(key, window.scrollY);
    window.addEventListener('scroll', remember, { passive: true });
    return () => window.removeEventListener('scroll', remember);
  }, [key]);
}
