import * as v from 'valibot';
import { uploadPhoneFile } from '~/core/api/files/uploads';
import { phoneFileRefOfPath } from '~/core/cache/phoneFiles';
import { alone } from '~/core/device/livePages';
import { ApiError, errorText } from '~/core/model/apiError';
import { isPhoneSession } from '~/core/model/ids';
import { byDevice, pendingFile } from '~/core/model/sharedFiles';
import { notifyShareFailed } from '~/core/native/notify/notifications';
import { threadServer } from '~/core/net/routing/threadServers';
import { boxOf } from '~/core/sessions/drafts/box';
import { translate } from '~/i18n/runtime';
import { whenWorthRetry } from '~/lib/async/worthRetry';
import { flag, text, validItems } from '~/lib/data/fields';
import { randomUuid } from '~/lib/data/randomUuid';
import { createStore, type Store, storedStore } from '~/lib/store';
import { dropFromBoxes, failMessages, fileArrived, isNamed, isSentAlong } from './pendingFiles';

const shareUpload = v.object({
  id: v.string(),
  draftKey: v.string(),
  /** The id of the words that it was shared with. */
  words: text,
  /** What the draft's conversation is called. */
  title: text,
  file: v.object({ path: v.string(), name: text, mime: text }),
  /** Why the last try failed. A message that has left the box says so itself. */
  error: text,
  /** It failed because its server was away. */
  away: flag,
});

/** A shared file on the phone that has not reached its draft yet. */
export type ShareUpload = v.InferOutput<typeof shareUpload>;

/** Under which its words name it. */
export const pendingShare = ({ id, file }: Pick<ShareUpload, 'id' | 'file'>) => pendingFile(byDevice, id, file.name);

/** Whether it stays until the user decides. */
export const isRefused = ({ error, away }: ShareUpload) => error !== '' && !away;

export interface ShareQueueDeps {
  /** Outlives the page. */
  uploads: Store<ShareUpload[]>;
  /** Returns the path by which a message names the file. */
  upload(upload: ShareUpload): Promise<string>;
  /** Called when a file waits for the user. */
  onFailed(upload: ShareUpload): void;
}

/**
 * Uploads shared files one by one and attaches each to its words. One that was refused stays until it is retried or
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
      words: boxOf(draftKey).draftId(),
      title,
      file,
      error: '',
      away: false,
    }));
    this.deps.uploads.set((all) => [...all, ...added]);
    for (const { id } of added) void this.send(id);
    return this.lastJob;
  }

  /** Queues an upload, or queues it again. */
  send(id: string): Promise<void> {
    const upload = this.find(id);
    if (upload && !this.sending.get().includes(id)) {
      this.sending.set((ids) => [...ids, id]);
      this.patch(id, { error: '', away: false });
      const pending = pendingShare(upload);
      const box = boxOf(upload.draftKey);
      if (!isNamed(pending)) box.attach([pending], box.has(upload.words) ? upload.words : box.draftId());
      this.lastJob = this.lastJob.then(() => alone(`share ${id}`, () => this.run(id)));
    }
    return this.lastJob;
  }

  /** Goes on with what an earlier page has left, or what waited for its server. The files of a message wait for its Retry. */
  resume(ids = this.deps.uploads.get().map(({ id }) => id)): void {
    for (const upload of this.deps.uploads.get()) {
      if (ids.includes(upload.id) && !isRefused(upload) && !isSentAlong(pendingShare(upload)))
        void this.send(upload.id);
    }
  }

  remove(id: string): void {
    const upload = this.find(id);
    if (upload) dropFromBoxes([pendingShare(upload)]);
    this.deps.uploads.set((all) => all.filter((upload) => upload.id !== id));
    this.stopWaitingFor(id);
  }

  private patch(id: string, change: Partial<ShareUpload>): void {
    this.deps.uploads.set((all) => all.map((upload) => (upload.id === id ? { ...upload, ...change } : upload)));
  }

  private find(id: string): ShareUpload | undefined {
    return this.deps.uploads.get().find((upload) => upload.id === id);
  }

  private fail(upload: ShareUpload, error: unknown): void {
    const { id, draftKey } = upload;
    const pending = pendingShare(upload);
    const why = errorText(error);
    failMessages([pending], why);
    // Its message says so itself.
    if (isSentAlong(pending)) return;
    const away = error instanceof ApiError && error.away !== undefined;
    if (away) {
      this.patch(id, { error: why, away });
      whenWorthRetry(error, () => this.resume([id]));
      return;
    }
    // The words may have moved to another box meanwhile.
    const [key = draftKey] = dropFromBoxes([pending]);
    this.patch(id, { draftKey: key, error: why, away });
    this.deps.onFailed(upload);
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
        if (path !== undefined && this.find(id)) {
          fileArrived(pendingShare(upload), path);
          this.remove(id);
        }
      } catch (error) {
        this.fail(upload, error);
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
  onFailed: ({ draftKey, title, file }) =>
    void notifyShareFailed(draftKey, title, translate('share.upload.failed', { name: file.name })),
});
