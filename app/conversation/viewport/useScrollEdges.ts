import { type RefObject, useEffect, useState } from 'react';
import { fromBottom, onUserScroll } from './distance';

const movingMs = 3_000;
/** An edge is far when it is more than this part of the view away. */
const farPart = 0.75;

const still = { top: false, bottom: false };

/** Which ends of the conversation are far away, while the reader is on the move; neither once they have come to rest. */
export function useScrollEdges(viewport: RefObject<HTMLElement | null>): typeof still {
  const [edges, setEdges] = useState(still);
  useEffect(() => {
    const view = viewport.current;
    if (!view) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const look = () => {
      clearTimeout(timer);
      timer = setTimeout(() => setEdges(still), movingMs);
      const far = view.clientHeight * farPart;
      const top = view.scrollTop > far;
      const bottom = fromBottom(view) > far;
      setEdges((before) => (before.top === top && before.bottom === bottom ? before : { top, bottom }));
    };
    const unfollow = onUserScroll(view, () => requestAnimationFrame(look));
    return () => {
      clearTimeout(timer);
      unfollow();
    };
  }, [viewport]);
  return edges;
}
