import { useEffect, useState } from 'react';
import { onServerBack } from '~/core/net/routing/serverStatus';

/**
 * A picture's address, left out once the browser has failed to load it. The browser doesn't say why it failed, so it gets
 * another try whenever a server is back.
 */
export function useWorkingPicture(src: string | undefined) {
  const [broken, setBroken] = useState<string>();
  useEffect(() => (broken ? onServerBack(() => setBroken(undefined)) : undefined), [broken]);
  return { src: src === broken ? undefined : src, onError: () => setBroken(src) };
}
