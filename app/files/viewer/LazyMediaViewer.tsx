import { lazyPart } from '~/lib/async/lazyPart';

/** `MediaViewer` for screens that should not carry its code. */
export const LazyMediaViewer = lazyPart(async () => (await import('./MediaViewer')).MediaViewer);
