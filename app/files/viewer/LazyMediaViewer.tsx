import { Suspense, useState } from 'react';
import { lazyModule } from '~/lib/async/lazyModule';
import type { MediaViewerProps } from './MediaViewer';

export const viewerCode = lazyModule(async () => (await import('./MediaViewer')).MediaViewer);

/** `MediaViewer` for screens that should not carry its code. */
export function LazyMediaViewer(props: MediaViewerProps) {
  const [MediaViewer] = useState(viewerCode.component);
  return (
    <Suspense>
      <MediaViewer {...props} />
    </Suspense>
  );
}
