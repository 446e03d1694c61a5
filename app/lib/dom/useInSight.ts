import { type RefObject, useEffect, useState } from 'react';

/** Whether any of an element is in sight; `atFirst` until that is known. What has none counts as being so. */
export function useInSight(box?: RefObject<Element | null>, atFirst = !box): boolean {
  const [isInSight, setInSight] = useState(atFirst);
  useEffect(() => {
    if (!box?.current) return;
    const sight = new IntersectionObserver((entries) => setInSight(entries.at(-1)?.isIntersecting === true));
    sight.observe(box.current);
    return () => sight.disconnect();
  }, [box]);
  return isInSight;
}
