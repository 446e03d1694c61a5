import { type RefObject, useEffect, useState } from 'react';

const reach = '200px';

/** Whether an element has come near the part of the page that the user sees. It stays so. */
export function useNearView(element: RefObject<Element | null>): boolean {
  const [near, setNear] = useState(false);
  useEffect(() => {
    if (near || !element.current) return;
    const views = new IntersectionObserver(
      (entries) => entries.some((entry) => entry.isIntersecting) && setNear(true),
      { rootMargin: reach, scrollMargin: reach },
    );
    views.observe(element.current);
    return () => views.disconnect();
  }, [element, near]);
  return near;
}
