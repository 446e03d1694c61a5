import { isNative } from '~/core/native/bridge';
import { useStoriesEnabled } from '~/core/net/features/featureHooks';
import { lazyPart } from '~/lib/async/lazyPart';

const LazyStories = lazyPart(async () => (await import('./Stories')).Stories);

/** Social sites' stories above the chats, on the phone and with a server that offers them. */
export function StoriesRow() {
  const enabled = useStoriesEnabled();
  return enabled && isNative() && <LazyStories />;
}
