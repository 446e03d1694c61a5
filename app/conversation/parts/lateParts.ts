// What few messages have. The build makes one file of it, with all that the conversation itself doesn't use.
export { RoomMediaPart } from '~/conversation/cards/media/RoomMediaPart';
export { VideoLinkCards } from '~/conversation/cards/video/VideoLinkCards';
export { FileChipList } from '~/files/chips/FileChipList';
