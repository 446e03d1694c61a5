import { createStore, useStore } from '~/lib/store';

/** A picture or a video for the shared viewer. */
export interface ViewerItem {
  /** The picture; empty for a video. */
  src: string;
  name: string;
  video?: string;
  /** The path of the upload that the picture shows, and its server: saving fetches the file from there. */
  path?: string;
  server?: string;
  /** `src` is an object URL, to be revoked when the item is replaced or closed. */
  revoke?: boolean;
}

const shown = createStore<ViewerItem | null>(null);

/** Shows an item in place of the one that is open; null closes the viewer. */
export function showInViewer(item: ViewerItem | null): void {
  const before = shown.get();
  if (before?.revoke && before.src !== item?.src) URL.revokeObjectURL(before.src);
  shown.set(item);
}

export const useViewerItem = () => useStore(shown);
