import * as v from 'valibot';
import { deviceFileUrl, fireAndForget, isNative, listen, registerNativePlugin } from '~/core/device/bridge';
import { flag, list, number, text, validItems } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';
import { createStore, storedStore } from '~/lib/store';

const sharedItem = v.object({
  text,
  subject: text,
  /** The text is a quotation: `from` names its source, `link` leads there. */
  quote: flag,
  from: text,
  link: text,
  files: list(v.object({ path: v.string(), name: text, mime: text, size: number })),
  /** How many of the shared things the shell could not read. */
  failed: number,
});

/** What another app has shared with this one. */
export type SharedItem = v.InferOutput<typeof sharedItem>;

interface Upload {
  path: string;
  url: string;
  headers: Record<string, string>;
}

const plugin = registerNativePlugin<{ upload(request: Upload): Promise<unknown>; clear(): Promise<unknown> }>(
  'ShareIn',
);

export const onShareIn = (listener: (item: SharedItem) => void) => listen('ShareIn', 'share', sharedItem, listener);

const uploaded = v.object({ status: number, body: text });

/** Uploads a shared file from the phone directly to a server, and returns the server's response. */
export const uploadSharedFile = async (path: string, url: string, headers: Record<string, string>) =>
  v.parse(uploaded, await plugin.upload({ path, url, headers }));

/** A shared file as an address that the page can show; empty in a browser. */
export const sharedFileSrc = (path: string) => (path && isNative() ? deviceFileUrl(path) : '');

/** Makes the shell forget all shared files, also those that have just come. */
export const clearSharedFiles = () => fireAndForget(() => plugin.clear());

/** What was shared with the app and was not put anywhere yet, oldest first. The phone may end the app at any moment. */
export const waitingShares = storedStore<SharedItem[]>('mivora.share.held', validItems(sharedItem), []);

/** Something that the share page does with what was shared. */
interface ShareJob {
  /** The name of its row. */
  action: string;
  items: SharedItem[];
  /** What it does right now, as the page says it. */
  status: string;
}

/**
 * What is on its way to a server, also after the user has left the page. It still waits until that has accepted it: after a
 * restart, nothing is on its way.
 */
export const shareJob = createStore<ShareJob | null>(null);

/** Whether an item is one of these. It is a new object after another window has changed what waits. */
export const isSharedIn = (items: SharedItem[], item: SharedItem) => items.some((one) => sameJson(one, item));

/** Gives up what waits, except what is on its way. */
export const giveUpShares = () => {
  const kept = shareJob.get()?.items ?? [];
  waitingShares.set((all) => all.filter((item) => isSharedIn(kept, item)));
};
