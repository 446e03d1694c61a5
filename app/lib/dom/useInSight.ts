import { type RefObject, useEffect, useState } from 'react';

/** Whether any of an element is in sight; true until that is known. */
export function useInSight(box: RefObject<Element | null>): boolean {
  const [isInSight, setInSight] = useState(true);
  useEffect(() => {
    if (!box.current) return;
    const sight = new IntersectionObserver((entries) => setInSight(entries.at(-1)?.isIntersecting === true));
    sight.observe(box.current);
    return () => sight.disconnect();
  }, [box]);
  return isInSight;
}
