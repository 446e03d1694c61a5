import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { lazyPart } from '~/lib/async/lazyPart';
import { useIdlePreload } from '~/shell/start/firstContent';
import { showInViewer, useViewerItem } from './viewerItem';

/** `MediaViewer` for screens that should not carry its code. */
export const LazyMediaViewer = lazyPart(async () => (await import('./MediaViewer')).MediaViewer);

const close = () => showInViewer(null);

/** Shows whatever was handed to `showInViewer`. Mounted once, among the overlays. */
export function ViewerHost() {
  const item = useViewerItem();
  useIdlePreload(LazyMediaViewer.load);
  const { pathname } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a notification may open another page under the viewer
  useEffect(() => close, [pathname]);

  if (!item) return null;
  const { src, name, video, path, server } = item;
  return (
    <LazyMediaViewer
      src={video ? undefined : src}
      video={video}
      alt={name}
      caption={name}
      save={video ? { url: video, name, kind: 'video' } : { url: src, name, kind: 'image', path, server }}
      onClose={close}
    />
  );
}
