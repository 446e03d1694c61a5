import * as v from 'valibot';
import { callParsed, fireAndForget, hasPlugin, listen, registerNativePlugin } from '~/core/device/bridge';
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

const hasStremioWatch = () => hasPlugin('StremioWatch');

/** Starts downloading a title. The shell fills in the placeholders of its progress text. */
export function startStremioWatch(id: string, title: string, sub: string): void {
  if (!hasStremioWatch()) return;
  const texts = { line: translate('media.stremioLine'), done: translate('media.stremioDone') };
  fireAndForget(() => plugin.start({ id, title, sub, texts }));
}

/** Calls the listener with the download's progress, now and on every change. */
export function onStremioProgress(listener: (record: StremioProgressRecord) => void): () => void {
  if (!hasStremioWatch()) return () => {};
  let stopped = false;
  callParsed(null, progress, () => plugin.state()).then((now) => {
    if (now && !stopped) listener(now);
  });
  const stop = listen('StremioWatch', 'progress', progress, listener);
  return () => {
    stopped = true;
    stop();
  };
}
