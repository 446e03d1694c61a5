import { uploadFile } from '~/core/api/files/uploads';
import { phoneFileRefOfFile } from '~/core/cache/phoneFiles';
import { isPhoneSession } from '~/core/model/ids';
import { serverOf } from '~/core/net/routing/threadServers';
import { keepPicture } from '~/files/chips/uploadCache';
import { createStore } from '~/lib/store';

/** The line under a composer that says how attaching goes. */
export interface AttachStatus {
  text: string;
  failed?: boolean;
}

/** For which box the attach key and the clip recorder bring files. */
export interface AttachTarget {
  /** The key of its draft. */
  draftKey: string;
  /** The server to upload to, if that is not the one of the thread. */
  server?: string;
}

/** What is said below a box, by its draft key, and of each file that is on its way, by its pending path. */
export const statuses = createStore<Readonly<Record<string, AttachStatus | null>>>({});

export const showStatus = (of: string, status: AttachStatus | null) =>
  statuses.set((all) => ((all[of] ?? null) === status ? all : { ...all, [of]: status }));

export async function uploadAndKeep(file: File, server: string): Promise<string> {
  const { path } = await uploadFile(file, server);
  keepPicture(path, server, file);
  return path;
}

/** Stores a file, and returns the path by which a message names it. The phone's own chats take files themselves. */
export const storeFile = (file: File, { draftKey, server = serverOf(draftKey) }: AttachTarget): Promise<string> =>
  isPhoneSession(draftKey) ? phoneFileRefOfFile(file) : uploadAndKeep(file, server);
