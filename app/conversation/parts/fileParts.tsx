import { type ComponentProps, useLayoutEffect } from 'react';
import type { MediaPart } from '~/core/model/messageTypes';
import type { FileChipList } from '~/files/chips/FileChipList';
import { findVideoLinks } from '~/files/video/videoLinks';
import { loadShownCode } from '~/lib/async/lazyPart';
import { createStore, useStore } from '~/lib/store';
import { useLayoutPending } from '~/shell/start/bootCover';

const late = createStore<typeof import('./lateParts') | undefined>(undefined);
let loading: Promise<void> | undefined;

/** Unlike a `lazyPart`, these need no other texts than a conversation has itself. */
export function loadFileParts(): Promise<void> {
  loading ??= loadShownCode(async () => late.set(await import('./lateParts')));
  return loading;
}

/** What draws something that few messages have. The boot screen stays until the code is here, so that nothing moves. */
function useFileParts(isThere: boolean) {
  const parts = useStore(late);
  const isPending = isThere && !parts;
  useLayoutPending(isPending);
  useLayoutEffect(() => {
    if (isPending) void loadFileParts();
  }, [isPending]);
  return isThere ? parts : undefined;
}

/** The files of a message, or of the one that is being written. */
export function FileChips(props: ComponentProps<typeof FileChipList>) {
  const parts = useFileParts(props.chips.length > 0);
  return parts && <parts.FileChipList {...props} />;
}

/** A photo, video, recording or file in a chat with people. */
export function RoomMedia(part: MediaPart) {
  const parts = useFileParts(true);
  return parts && <parts.RoomMediaPart {...part} />;
}

/** A card for each of the first three videos that a text links to. */
export function VideoLinks({ text }: { text: string }) {
  const links = findVideoLinks(text);
  const parts = useFileParts(links.length > 0);
  return parts && <parts.VideoLinkCards links={links} />;
}
