import { useEffect } from 'react';
import { practiceServer } from '~/core/api/media/practice';
import { type OfflineVideo, openOfflineVideoDb } from '~/core/cache/offlineVideoDb';
import { passiveType } from '~/core/files/safeBytes';
import { pairingWith, serverKeyAt } from '~/core/net/routing/byServer';
import { readFile, timedFetch } from '~/core/net/timedFetch';
import { addressOfKey } from '~/core/servers/pairings';
import { hostOf } from '~/core/servers/serverBase';
import { sameServerCheck, sameServersCheck, serverStore } from '~/core/servers/serverStore';
import { translate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';

type SavedVideo = Omit<OfflineVideo, 'blob'>;
type KeptPractice = Required<Pick<OfflineVideo, 'id' | 'title' | 'server'>>;

/** Whether there is a video, and from the server whose practices are on screen: another one may use the same ids. */
export const isInView = <T extends Pick<OfflineVideo, 'server'>>(video: T | undefined): video is T =>
  video !== undefined && (video.server === undefined || video.server === serverKeyAt(practiceServer()));

interface OfflineVideos {
  saved: ReadonlyMap<Id, SavedVideo>;
  /** How much of each running download has arrived, from 0 to 1; undefined while its size is not known. */
  saving: ReadonlyMap<Id, number | undefined>;
}

function without<T>(map: ReadonlyMap<Id, T>, id: Id): Map<Id, T> {
  const rest = new Map(map);
  rest.delete(id);
  return rest;
}

/** Downloads a file. Its link carries its own access, so no credential is sent. */
async function download(link: string, onProgress: (fraction: number) => void): Promise<Blob> {
  const lost = () => Promise.reject(new Error(translate('settings.couldNotReach', { server: new URL(link).origin })));
  const response = await timedFetch(link).catch(lost);
  if (!response.ok) throw new Error(`download failed (${response.status})`);
  const type = response.headers.get('Content-Type') ?? '';
  // A network's sign-in page, not the video.
  if (type.startsWith('text/html')) throw new Error(translate('settings.unclearAnswer'));
  const length = Number(response.headers.get('Content-Length'));
  const onBytes = length > 0 ? (size: number) => onProgress(Math.min(1, size / length)) : undefined;
  onBytes?.(0);
  const video = await readFile(response, onBytes).catch(lost);
  return video.slice(0, video.size, passiveType(type) ?? 'video/mp4');
}

/** The practice videos that are kept on this device, and those on their way. */
export class OfflineVideoStore {
  /** Read anew after a change of server: signing out of one deletes its videos. */
  readonly state = serverStore<OfflineVideos>({ saved: new Map(), saving: new Map() });
  readonly index = serverStore<Promise<void> | undefined>(undefined);

  constructor(private readonly openDb = openOfflineVideoDb) {}

  /** Reads which videos are stored, once. */
  readIndex(): Promise<void> {
    const known = this.index.get();
    if (known) return known;
    const isStillWanted = sameServerCheck();
    const reading = this.openDb()
      .then((db) => db?.getAll('videos'))
      .catch(() => undefined)
      .then((videos = []) => {
        if (!isStillWanted()) return;
        const stored = videos.map(({ blob: _blob, ...entry }) => [entry.id, entry] as const);
        this.state.set((now) => ({ ...now, saved: new Map([...stored, ...now.saved]) }));
      });
    this.index.set(reading);
    return reading;
  }

  /** What is stored for the practices in view, without the videos themselves. */
  readonly listOfflineVideos = async (): Promise<SavedVideo[]> => {
    await this.readIndex();
    return [...this.state.get().saved.values()].filter(isInView);
  };

  readonly saveOfflineVideo = async (practice: KeptPractice, link: string): Promise<void> => {
    const { id, server } = practice;
    if (this.state.get().saving.has(id)) return;
    const setProgress = (fraction?: number) =>
      this.state.set((now) => ({ ...now, saving: new Map(now.saving).set(id, fraction) }));
    const haveServersStayed = sameServersCheck();
    setProgress();
    // Without this the browser may clear the copy when space runs short. It may refuse.
    navigator.storage?.persist?.().catch(() => {});
    try {
      const blob = await download(link, setProgress);
      if (!haveServersStayed() && !pairingWith(addressOfKey(server))) {
        throw new Error(translate('threads.serverNeedsPairing', { server: hostOf(server) }));
      }
      const entry = { ...practice, size: blob.size, at: nowSeconds() };
      const db = await this.openDb();
      const stored = await db?.put('videos', { ...entry, blob }).catch(() => undefined);
      if (!stored && !(await this.readOfflineVideo(id))) throw new Error('no room to save it on this device');
      this.state.set((now) => ({ saved: new Map(now.saved).set(id, entry), saving: without(now.saving, id) }));
    } catch (failure) {
      this.state.set((now) => ({ ...now, saving: without(now.saving, id) }));
      throw failure;
    }
  };

  readonly readOfflineVideo = async (id: Id): Promise<Blob | undefined> => {
    const db = await this.openDb();
    const video = await db?.get('videos', id).catch(() => undefined);
    return isInView(video) ? video.blob : undefined;
  };

  /** Rejects when the copy could not be deleted, and keeps it listed. */
  readonly removeOfflineVideo = async (id: Id): Promise<void> => {
    await (await this.openDb())?.delete('videos', id);
    this.state.set((now) => ({ ...now, saved: without(now.saved, id) }));
  };
}

const store = new OfflineVideoStore();

export const { listOfflineVideos, saveOfflineVideo, readOfflineVideo, removeOfflineVideo } = store;

export function useOfflineVideos<T>(pick: (videos: OfflineVideos) => T): T {
  const isRead = useStore(store.index, Boolean);
  useEffect(() => {
    if (!isRead) void store.readIndex();
  }, [isRead]);
  return useStore(store.state, pick);
}
