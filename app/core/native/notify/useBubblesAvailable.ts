import { useEffect, useState } from 'react';
import { bubblesFloat } from './bubbles';

/** Whether threads can float as bubbles; false until the shell has told. */
export function useBubblesAvailable(): boolean {
  const [isAvailable, setAvailable] = useState(false);
  useEffect(() => {
    void bubblesFloat().then(setAvailable);
  }, []);
  return isAvailable;
}
