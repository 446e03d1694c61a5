import { useEffect, useState } from 'react';
import { bubblesFloat } from './bubbles';

/** Whether threads can open as bubbles; false until the shell responds. */
export function useBubblesAvailable(): boolean {
  const [isAvailable, setAvailable] = useState(false);
  useEffect(() => {
    void bubblesFloat().then(setAvailable);
  }, []);
  return isAvailable;
}
