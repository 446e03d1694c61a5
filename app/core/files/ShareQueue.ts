import * as v from 'valibot';
import { uploadPhoneFile } from '~/core/api/files/uploads';
import { notifyShareFailed } from '~/core/native/notify/notifications';
import { ApiError, errorText } from '~/core/net/apiError';
import { threadServer } from '~/core/net/routing/threadServers';
import { phoneFileRefOfPath } from '~/core/phone/files';
import { boxOf } from '~/core/sessions/drafts/box';
import { isPhoneSession } from '~/core/sessions/ids';
import { addFiles } from '~/core/thread/sends';
import { translate } from '~/i18n/runtime';
import { whenWorthRetry } from '~/lib/async/worthRetry';
import { flag, text, validItems } from '~/lib/data/fields';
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
  /** It failed because its server was away. */
  away: flag,
  /** The words that it was shared with. */
  purpose: text,
  /** The message that has left the box before the file was there. */
  sentIn: text,
});

/** A shared file on the phone that has not reached its draft yet. */
export type ShareUpload = v.InferOutput<typeof shareUpload>;

/** Whether it stays until the user decides. */
export const isRefused = ({ error, away }: ShareUpload) => error !== '' && !away;

export interface ShareQueueDeps {
  /** Outlives the page. */
  uploads: Store<ShareUpload[]>;
  /** Returns the path by which a message names the file. */
  upload(upload: ShareUpload): Promise<string>;
  attach(upload: ShareUpload, path: string): void;
  /** Called when a file waits for the user. */
  onFailed(upload: ShareUpload): void;
}

/**
 * Uploads shared files one by one and attaches each to its draft. One that was refused stays until it is retried or
 * dismissed. Any other goes by itself once its server or the app is back: that only fills a box, and sends nothing.
 */
export class ShareQueue {
  /** The ids that this page is sending or about to send. */
  readonly sending = createStore<string[]>([]);
  private lastJob = Promise.resolve();
  /** Ends the wait for the upload that is under way, if it is this one. */
  private stopWaitingFor: (id: string) => void = () => {};

  constructor(private readonly deps: ShareQueueDeps) {}

  add(draftKey: string, title: string, files: ShareUpload['file'][]): Promise<void> {
    const added = files.map((file) => ({
      id: randomUuid(),
      draftKey,
      title,
      file,
      error: '',
      away: false,
      purpose: boxOf(draftKey).draftId(),
      sentIn: '',
    }));
    this.deps.uploads.set((all) => [...all, ...added]);
    for (const { id } of added) void this.send(id);
    return this.lastJob;
  }

  /** Queues an upload, or queues it again. */
  send(id: string): Promise<void> {
    if (!this.sending.get().includes(id)) {
      this.sending.set((ids) => [...ids, id]);
      this.patch(id, { error: '', away: false });
      this.lastJob = this.lastJob.then(() => this.run(id));
    }
    return this.lastJob;
  }

  /** Goes on with what an earlier page has left, or what waited for its server. The files of a message wait for its Retry. */
  resume(ids = this.deps.uploads.get().map(({ id }) => id)): void {
    for (const upload of this.deps.uploads.get()) {
      if (ids.includes(upload.id) && !upload.sentIn && !isRefused(upload)) void this.send(upload.id);
    }
  }

  remove(id: string): void {
    this.deps.uploads.set((all) => all.filter((upload) => upload.id !== id));
    this.stopWaitingFor(id);
  }

  private patch(id: string, change: Partial<ShareUpload>): void {
    this.deps.uploads.set((all) => all.map((upload) => (upload.id === id ? { ...upload, ...change } : upload)));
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
        // Another window may have sent it, too.
        const waiting = this.find(id);
        if (path !== undefined && waiting) {
          this.deps.attach(waiting, path);
          this.remove(id);
        }
      } catch (error) {
        const away = error instanceof ApiError && error.away !== undefined;
        this.patch(id, { error: errorText(error), away });
        if (away) whenWorthRetry(error, () => this.resume([id]));
        else this.deps.onFailed(upload);
      }
    }
    this.sending.set((ids) => ids.filter((other) => other !== id));
  }
}

/** The shared files that are on their way to a draft, or have failed. */
export const shareUploads = storedStore<ShareUpload[]>('mivora.share.uploads', validItems(shareUpload), []);

export const shareQueue = new ShareQueue({
  uploads: shareUploads,
  // A chat that the phone bridges has no server; it takes the file itself.
  upload: async ({ draftKey, file }) =>
    isPhoneSession(draftKey) ? phoneFileRefOfPath(file) : (await uploadPhoneFile(file, threadServer(draftKey))).path,
  attach: ({ draftKey, purpose, sentIn }, path) =>
    sentIn ? addFiles(draftKey, sentIn, [path]) : boxOf(draftKey).attach([path], purpose),
  onFailed: ({ draftKey, title, file }) =>
    void notifyShareFailed(draftKey, title, translate('share.upload.failed', { name: file.name })),
});
