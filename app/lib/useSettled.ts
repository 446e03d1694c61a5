import { useEffect, useState } from 'react';

/** A value once it has stayed the same for a while, such as the text of a search box. It starts as the first value. */
export function useSettled<T>(value: T, ms: number): T {
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), ms);
    return () => clearTimeout(timer);
  }, [value, ms]);
  return settled;
}
