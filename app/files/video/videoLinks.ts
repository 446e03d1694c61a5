import { parseUrl } from '~/core/servers/serverBase';
import { webAddressPattern } from '~/lib/text';

export interface YoutubeLink {
  site: 'youtube';
  url: string;
  id: string;
  /** Seconds; 0 when the link names no start. */
  start: number;
  /** Filmed upright. */
  tall: boolean;
}

export interface FacebookLink {
  site: 'facebook';
  url: string;
  /** The canonical address, used to embed and open the video. */
  href: string;
  /** A share link, which the server may resolve to the video's own address. */
  short: boolean;
  tall: boolean;
}

export type VideoLink = YoutubeLink | FacebookLink;

const youtubeHost = /^((www|m|music)\.)?youtube\.com$/;
const youtubeShortHost = 'youtu.be';
const facebookHost = /^((www|m|web)\.)?facebook\.com$/;
const facebookShortHost = 'fb.watch';
export const facebookRoot = 'https://www.facebook.com';

const segmentsOf = (url: URL) => url.pathname.split('/').filter(Boolean);
const isDigits = (text: string) => /^\d+$/.test(text);

/** Reads a start time such as "90", "90s" or "1h2m3s" as seconds; anything else is 0. */
export function parseStartTime(text?: string | null): number {
  const time = (text ?? '').trim().toLowerCase();
  if (isDigits(time)) return Number(time);
  const [, hours = 0, minutes = 0, seconds = 0] = /^(?:(\d+)h)?(?:(\d+)m)?(?:(\d+)s)?$/.exec(time) ?? [];
  return Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds);
}

function youtubeId(url: URL): string | null | undefined {
  const [first = '', second] = segmentsOf(url);
  if (url.hostname === youtubeShortHost) return first;
  if (!youtubeHost.test(url.hostname)) return undefined;
  if (url.pathname === '/watch') return url.searchParams.get('v');
  return ['shorts', 'embed', 'live', 'v'].includes(first) ? second : undefined;
}

function parseYoutubeLink(url: URL): YoutubeLink | undefined {
  const id = youtubeId(url);
  if (!id || !/^[\w-]{11}$/.test(id)) return undefined;
  const { searchParams, hash } = url;
  const start = searchParams.get('t') || searchParams.get('start') || new URLSearchParams(hash.slice(1)).get('t');
  return { site: 'youtube', url: url.href, id, start: parseStartTime(start), tall: segmentsOf(url)[0] === 'shorts' };
}

function parseFacebookLink(url: URL): FacebookLink | undefined {
  const link = (href: string, { short = false, tall = false } = {}): FacebookLink => ({
    site: 'facebook',
    url: url.href,
    href,
    short,
    tall,
  });
  if (url.hostname === facebookShortHost) {
    return /^\/[\w-]+\/?$/.test(url.pathname) ? link(url.href, { short: true }) : undefined;
  }
  if (!facebookHost.test(url.hostname)) return undefined;

  const [first, second = '', ...rest] = segmentsOf(url);
  if (first === 'share' && (second === 'v' || second === 'r') && rest[0]) {
    return link(`${facebookRoot}/share/${second}/${rest[0]}/`, { short: true, tall: second === 'r' });
  }
  if (first === 'reel' && isDigits(second)) return link(`${facebookRoot}/reel/${second}`, { tall: true });
  if (first === 'watch') {
    const video = url.searchParams.get('v') ?? '';
    return isDigits(video) ? link(`${facebookRoot}/watch/?v=${video}`) : undefined;
  }
  const video = second === 'videos' && rest.find(isDigits);
  return video ? link(`${facebookRoot}/${first}/videos/${video}/`) : undefined;
}

/** The video that a web address leads to, if any. */
export function parseVideoLink(text: string): VideoLink | undefined {
  const url = parseUrl(text);
  if (url?.protocol !== 'http:' && url?.protocol !== 'https:') return undefined;
  return parseYoutubeLink(url) ?? parseFacebookLink(url);
}

const webAddress = new RegExp(webAddressPattern, 'g');

/** The distinct videos that a text links to, in order of appearance. */
export function findVideoLinks(text: string, most = 3): VideoLink[] {
  const found = new Map<string, VideoLink>();
  // No video's address has a quote in it, but lists in code have quotes around theirs.
  for (const [address] of text.replaceAll("'", ' ').matchAll(webAddress)) {
    if (found.size >= most) break;
    const link = parseVideoLink(address);
    if (!link) continue;
    const video = link.site === 'youtube' ? link.id : link.href;
    if (!found.has(video)) found.set(video, link);
  }
  return [...found.values()];
}

export const youtubeWatchUrl = (id: string, start = 0) =>
  `https://www.youtube.com/watch?v=${id}${start > 0 ? `&t=${start}s` : ''}`;

/** The embedded player. Given the page's origin, it reports its state and takes commands (see `player.ts`). */
export function youtubeEmbedUrl(id: string, start = 0, origin?: string): string {
  const query = new URLSearchParams({
    autoplay: '1',
    playsinline: '1',
    rel: '0',
    ...(start > 0 && { start: String(Math.floor(start)) }),
    ...(origin && { enablejsapi: '1', origin }),
  });
  return `https://www.youtube-nocookie.com/embed/${id}?${query}`;
}

export const youtubeThumbUrl = (id: string, size: 'medium' | 'large' = 'large') =>
  `https://i.ytimg.com/vi/${id}/${size === 'large' ? 'hq' : 'mq'}default.jpg`;

/** What the server's music player takes to play a video's sound. */
export const youtubeMusicUri = (id: string) => `yt:${youtubeWatchUrl(id)}`;

export const facebookEmbedUrl = (href: string) =>
  `${facebookRoot}/plugins/video.php?href=${encodeURIComponent(href)}&show_text=false&autoplay=true&allowfullscreen=true`;

/** Where a short link leads, by the server's word. It may open signed in, so only Facebook's own site counts. */
export const resolvedFacebookHref = ({ short, url, href }: FacebookLink, resolved = '') =>
  short && resolved !== url && facebookHost.test(parseUrl(resolved)?.hostname ?? '') ? resolved : href;

/** The address of a page of Facebook on its site for phones. */
export function facebookMobileUrl(address: string): string {
  const url = parseUrl(address);
  if (!url) return address;
  if (facebookHost.test(url.hostname)) url.hostname = 'm.facebook.com';
  url.protocol = 'https:';
  return url.href;
}

/** The address of a video file that starts at a second. */
export const videoFrom = (url: string, start: number) => (start > 0 ? `${url}#t=${start}` : url);
