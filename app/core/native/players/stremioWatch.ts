import * as v from 'valibot';
import { askFor, hasPlugin, listen, registerNativePlugin, tell } from '~/core/native/bridge';
import { translate } from '~/i18n/runtime';
import { number } from '~/lib/data/fields';

interface WatchPlugin {
  start(title: { id: string; title: string; sub: string; texts: { line: string; done: string } }): Promise<unknown>;
  state(): Promise<unknown>;
}

const plugin = registerNativePlugin<WatchPlugin>('StremioWatch');

const progress = v.object({
  id: v.string(),
  state: v.picklist(['waiting', 'downloading', 'done', 'ended']),
  /** 0 to 1. */
  progress: number,
  /** Bytes in a second. */
  speed: number,
  peers: number,
});

/** How far the phone has downloaded a title. */
export type StremioProgressRecord = v.InferOutput<typeof progress>;

export const hasStremioWatch = () => hasPlugin('StremioWatch');

/** Starts a title's download. The shell fills the places in its line by itself. */
export function startStremioWatch(id: string, title: string, sub: string): void {
  if (!hasStremioWatch()) return;
  const texts = { line: translate('media.stremioLine'), done: translate('media.stremioDone') };
  tell(() => plugin.start({ id, title, sub, texts }));
}

/** Tells how the download stands, now and at every change. */
export function onStremioProgress(listener: (record: StremioProgressRecord) => void): () => void {
  if (!hasStremioWatch()) return () => {};
  let stopped = false;
  askFor(null, progress, () => plugin.state()).then((now) => {
    if (now && !stopped) listener(now);
  });
  const stop = listen('StremioWatch', 'progress', progress, listener);
  return () => {
    stopped = true;
    stop();
  };
}
