import { useEffect, useState } from 'react';
import { canListen } from '~/core/native/speech/listen';

/** Whether the user can speak to the page here; no until the device has said so. */
export function useCanListen(): boolean {
  const [can, setCan] = useState(false);
  useEffect(() => {
    let left = false;
    canListen().then((answer) => !left && setCan(answer));
    return () => {
      left = true;
    };
  }, []);
  return can;
}
