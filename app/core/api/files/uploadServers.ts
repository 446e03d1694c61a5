import * as v from 'valibot';
import { validEntries } from '~/lib/data/schema';
import { storedStore } from '~/lib/store';

const keptUploads = 200;

/** By path, the newest last: the server that an upload went to. Drafts name their files by the path alone. */
export const uploadServers = storedStore('mivora.chat.uploadServers', validEntries(v.string()), {});

export function rememberUpload(path: string, server: string): void {
  const others = Object.entries(uploadServers.get()).filter(([known]) => known !== path);
  uploadServers.set(Object.fromEntries([...others, [path, server]].slice(-keptUploads)));
}
