import { useEffect } from 'react';

/** Above this scale the user has zoomed in, and the page keeps its height. */
const zoomedIn = 1.01;

/** Gives the pages the height that the keyboard leaves them, as `--vvh`. */
export function useViewportHeight(): void {
  useEffect(() => {
    const viewport = window.visualViewport;
    if (!viewport) return;
    const { style } = document.documentElement;
    const follow = () => {
      if (viewport.scale <= zoomedIn) style.setProperty('--vvh', `${Math.floor(viewport.height)}px`);
    };
    follow();
    viewport.addEventListener('resize', follow);
    return () => {
      viewport.removeEventListener('resize', follow);
      style.removeProperty('--vvh');
    };
  }, []);
}
