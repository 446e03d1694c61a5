import { Suspense } from 'react';
import { isNative } from '~/core/native/bridge';
import { useStoriesEnabled } from '~/core/net/features/featureHooks';
import { lazyCode } from '~/lib/async/lazyModule';

const Stories = lazyCode(async () => ({ default: (await import('./Stories')).Stories }));

/** Social sites' stories above the chats, on the phone and with a server that offers them. */
export function StoriesRow() {
  const enabled = useStoriesEnabled();
  return <Suspense>{enabled && isNative() && <Stories />}</Suspense>;
}
