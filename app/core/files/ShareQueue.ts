import * as v from 'valibot';
import { uploadPhoneFile } from '~/core/api/files/uploads';
import { clearSharedFiles, heldShares, sharedFileSrc } from '~/core/native/files/shareIn';
import { notifyShareFailed } from '~/core/native/notify/notifications';
import { errorText } from '~/core/net/apiError';
import { threadServer } from '~/core/net/routing/threadServers';
import { phoneFileRefOfFile } from '~/core/phone/files';
import { isPhoneSession } from '~/core/sessions/ids';
import { addFiles } from '~/core/thread/sends';
import { translate } from '~/i18n/runtime';
import { text, validItems } from '~/lib/data/fields';
import { randomUuid } from '~/lib/data/randomUuid';
import { createStore, type Store, storedStore } from '~/lib/store';

const shareUpload = v.object({
  id: v.string(),
  draftKey: v.string(),
  /** What the draft's conversation is called. */
  title: text,
  file: v.object({ path: v.string(), name: text, mime: text }),
  /** Why the last try failed. */
  error: text,
  /** The message that has left the box before the file was there. */
  sentIn: text,
});

/** A shared file on the phone that has not reached its draft yet. */
export type ShareUpload = v.InferOutput<typeof shareUpload>;

export interface ShareQueueDeps {
  /** Outlives the page. */
  uploads: Store<ShareUpload[]>;
  /** Returns the path by which a message names the file. */
  upload(upload: ShareUpload): Promise<string>;
  attach(upload: ShareUpload, path: string): void;
  onFailed(upload: ShareUpload): void;
  /** Called when the last upload has been sent or dismissed. */
  onEmpty(): void;
}

/** Uploads shared files one by one and attaches each to its draft. A failed one stays until it is retried or dismissed. */
export class ShareQueue {
  /** The ids that this page is sending or about to send. Any other upload has failed, or was cut off by a restart. */
  readonly sending = createStore<string[]>([]);
  private lastJob = Promise.resolve();
  /** Ends the wait for the upload that is under way, if it is this one. */
  private stopWaitingFor: (id: string) => void = () => {};

  constructor(private readonly deps: ShareQueueDeps) {}

  add(draftKey: string, title: string, files: ShareUpload['file'][]): Promise<void> {
    const added = files.map((file) => ({ id: randomUuid(), draftKey, title, file, error: '', sentIn: '' }));
    this.deps.uploads.set((all) => [...all, ...added]);
    for (const { id } of added) void this.send(id);
    return this.lastJob;
  }

  /** Queues an upload, or queues it again. */
  send(id: string): Promise<void> {
    if (!this.sending.get().includes(id)) {
      this.sending.set((ids) => [...ids, id]);
      this.setError(id, '');
      this.lastJob = this.lastJob.then(() => this.run(id));
    }
    return this.lastJob;
  }

  remove(id: string): void {
    const { uploads, onEmpty } = this.deps;
    uploads.set((all) => all.filter((upload) => upload.id !== id));
    this.stopWaitingFor(id);
    if (!uploads.get().length) onEmpty();
  }

  private setError(id: string, error: string): void {
    this.deps.uploads.set((all) => all.map((upload) => (upload.id === id ? { ...upload, error } : upload)));
  }

  private find(id: string): ShareUpload | undefined {
    return this.deps.uploads.get().find((upload) => upload.id === id);
  }

  private async run(id: string): Promise<void> {
    const upload = this.find(id);
    if (upload) {
      // The phone can't stop an upload that is stuck, but the next one needn't wait for it.
      const removed = new Promise<undefined>((resolve) => {
        this.stopWaitingFor = (other) => other === id && resolve(undefined);
      });
      try {
        const path = await Promise.race([this.deps.upload(upload), removed]);
        if (path !== undefined) {
          this.deps.attach(this.find(id) ?? upload, path);
          this.remove(id);
        }
      } catch (error) {
        this.setError(id, errorText(error));
        this.deps.onFailed(upload);
      }
    }
    this.sending.set((ids) => ids.filter((other) => other !== id));
  }
}

/** The shared files that are on their way to a draft, or have failed. */
export const shareUploads = storedStore<ShareUpload[]>('mivora.share.uploads', validItems(shareUpload), []);

let openShares = 0;

/** Keeps the phone's copies of the shared files while the user decides where they go. Returns a function that ends that. */
export function keepSharedFiles(): () => void {
  openShares += 1;
  return () => {
    openShares -= 1;
  };
}

/** A chat that the phone bridges has no server; it takes the file itself. */
async function keepOnPhone({ path, name, mime }: ShareUpload['file']): Promise<string> {
  const response = await fetch(sharedFileSrc(path));
  if (!response.ok) throw new Error(translate('share.unreadable', { count: 1 }));
  return phoneFileRefOfFile(new File([await response.blob()], name, { type: mime }));
}

export const shareQueue = new ShareQueue({
  uploads: shareUploads,
  upload: async ({ draftKey, file }) =>
    isPhoneSession(draftKey) ? keepOnPhone(file) : (await uploadPhoneFile(file, threadServer(draftKey))).path,
  attach: ({ draftKey, sentIn }, path) => addFiles(draftKey, sentIn, [path]),
  onFailed: ({ draftKey, title, file }) =>
    void notifyShareFailed(draftKey, title, translate('share.upload.failed', { name: file.name })),
  onEmpty() {
    if (!openShares && !heldShares.get().length) clearSharedFiles();
  },
});
