import { useEffect, useState } from 'react';
import { canListen } from '~/core/native/speech/listen';

/** Whether speech input is available; false until the device has confirmed it. */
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
