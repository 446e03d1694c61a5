import { searchFold } from '~/lib/text';

const videoId = /^[\w-]{11}$/;
const videoIdInAddress = /(?:[?&]v=|youtu\.be\/)([\w-]{11})|^yt:([\w-]{11})$/;

export const isYoutubeId = (text: string | undefined) => videoId.test(text ?? '');

/** The video id in a watch link or a short link, with or without "yt:" before it, or in "yt:" and a bare id. */
export function youtubeIdOf(address: string | undefined): string | undefined {
  const [, inLink, bare] = videoIdInAddress.exec(address ?? '') ?? [];
  return inLink ?? bare;
}

/** Whether an address is a video or a web link, as opposed to a file, a station or an album on the server. */
export const isLinkUri = (uri: string | undefined) => /^(yt|https?):/.test(uri ?? '');

/** The comparison key of an artist's or a channel's name: "Åsa Lind - Topic" gives "asalind". */
export const foldName = (name: string | undefined) =>
  searchFold((name ?? '').trim().replace(/\s[-–—]\s+topic$/i, '')).replace(/[^\p{L}\p{N}]/gu, '');

/** Which channel page to open. `vid` is one of the channel's videos. */
export interface ChannelRef {
  name: string;
  url?: string;
  vid?: string;
}

/** An artist's channel. The video identifies it only when the artist's own channel published that video. */
export function artistChannel(artist: string, channelName: string | undefined, vid: string | undefined): ChannelRef {
  const isOwnChannel = foldName(artist) !== '' && foldName(artist) === foldName(channelName);
  return isOwnChannel && vid ? { name: artist, vid } : { name: artist };
}
