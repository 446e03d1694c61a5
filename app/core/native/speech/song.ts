import * as v from 'valibot';
import { callParsed, isNative, listen, registerNativePlugin } from '~/core/device/bridge';
import { errorText } from '~/core/model/apiError';
import { pageHook } from '~/core/native/pageHooks';
import { flag, maybe, number, text } from '~/lib/data/fields';

const song = v.object({
  up: flag,
  title: text,
  artist: text,
  key: text,
  video_id: text,
  /** Seconds, like the two that follow. */
  pos_s: number,
  /** Where the song fades out unless it is kept. */
  end_s: number,
  dur_s: number,
  kept: flag,
  tune: flag,
  /** Why it stopped, when `up` is false. */
  why: text,
});

/** The song that the phone plays beside replies. */
export type SongStatus = v.InferOutput<typeof song>;

const noSong = v.parse(song, {});

interface SongPlugin {
  songStatus(): Promise<unknown>;
  songAction(request: { action: SongAction; value?: number }): Promise<unknown>;
}

const plugin = registerNativePlugin<SongPlugin>('Speech');

export const hasSongControl = () => pageHook('__fakeSong') !== undefined || isNative();

export async function songStatus(): Promise<SongStatus> {
  const fake = pageHook('__fakeSong');
  return fake ? v.parse(song, await fake.songStatus()) : callParsed(noSong, song, () => plugin.songStatus());
}

export const onSongChange = (listener: (now: SongStatus) => void) => listen('Speech', 'song', song, listener);

export type SongAction = 'keep' | 'stop' | 'radio' | 'level';

const outcome = v.object({ ok: flag, error: maybe(v.string()) });

/** Controls the song; "level" takes a value from 0 to 100. */
export async function songAction(action: SongAction, value?: number): Promise<v.InferOutput<typeof outcome>> {
  if (!hasSongControl()) return { ok: false, error: 'not on the phone' };
  try {
    const request = value === undefined ? { action } : { action, value };
    return v.parse(outcome, await (pageHook('__fakeSong') ?? plugin).songAction(request));
  } catch (error) {
    return { ok: false, error: errorText(error) };
  }
}
