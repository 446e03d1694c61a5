import type { ComponentProps } from 'react';
import type { MediaPart } from '~/core/model/messageTypes';
import type { FileChipList } from '~/files/chips/FileChipList';
import { findVideoLinks } from '~/files/video/videoLinks';
import { type LazyPart, lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { useLayoutPending } from '~/shell/start/bootCover';

const LazyFileChipList = lazyPart(async () => (await import('./lateParts')).FileChipList);
const LazyRoomMediaPart = lazyPart(async () => (await import('./lateParts')).RoomMediaPart);
const LazyVideoLinkCards = lazyPart(async () => (await import('./lateParts')).VideoLinkCards);

/** The boot screen stays until the code of what is there has loaded, so that nothing moves when it comes. */
const useCodePending = ({ isLoaded }: Pick<LazyPart<object>, 'isLoaded'>, isThere: boolean) =>
  useLayoutPending(!useStore(isLoaded) && isThere);

/** The files of a message, or of the one that is being written. */
export function FileChips(props: ComponentProps<typeof FileChipList>) {
  const hasFiles = props.chips.length > 0;
  useCodePending(LazyFileChipList, hasFiles);
  return hasFiles && <LazyFileChipList {...props} />;
}

/** A photo, video, recording or file in a chat with people. */
export function RoomMedia(part: MediaPart) {
  useCodePending(LazyRoomMediaPart, true);
  return <LazyRoomMediaPart {...part} />;
}

/** A card for each of the first three videos that a text links to. */
export function VideoLinks({ text }: { text: string }) {
  const links = findVideoLinks(text);
  useCodePending(LazyVideoLinkCards, links.length > 0);
  return links.length > 0 && <LazyVideoLinkCards links={links} />;
}
