import type { MusicState } from '~/core/api/media/music';

/** A song's toast text. Songs with the same key are the same. */
export interface Song {
  key: string;
  text: string;
}

/** What the server's player plays; nothing while it is empty or cannot be read. */
export function songOf({ now }: Pick<MusicState, 'now'>): Song | undefined {
  const identity = now?.pos_ms === undefined ? '' : now.media_id || now.uri || now.title;
  if (!now || !identity) return undefined;
  const song = now.song || now.title || now.uri;
  const text = now.chapter || (now.artist ? `${now.artist} — ${song}` : song);
  return { key: `${identity}\n${now.chapter}`, text };
}
