import { type RefObject, useEffect, useState } from 'react';

/** Whether an element has come within `reach` (a CSS margin) of the visible area. It then stays true. */
export function useNearView(element: RefObject<Element | null>, reach = '200px'): boolean {
  const [near, setNear] = useState(false);
  useEffect(() => {
    if (near || !element.current) return;
    const views = new IntersectionObserver(
      (entries) => entries.some((entry) => entry.isIntersecting) && setNear(true),
      { rootMargin: reach, scrollMargin: reach },
    );
    views.observe(element.current);
    return () => views.disconnect();
  }, [element, near, reach]);
  return near;
}
