import { useEffect, useState } from 'react';
import * as v from 'valibot';
import { uploadFile } from '~/core/api/files/uploads';
import { pageId, whenPageEnds } from '~/core/device/livePages';
import { isRefused, type ShareUpload, shareQueue, shareUploads } from '~/core/files/ShareQueue';
import { currentServerBase } from '~/core/pairing/serverBase';
import { boxOf } from '~/core/sessions/drafts/box';
import { addFiles, findSend, patchSend } from '~/core/thread/sends';
import { joinSharedFiles, splitSharedFiles } from '~/core/thread/sharedFiles';
import { keepPicture } from '~/files/chips/uploadCache';
import { formatItems, translate } from '~/i18n/runtime';
import { flag, text, validItems } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';
import { createStore, storedStore, storeHolds, useStore } from '~/lib/store';

/** The line under a composer that says how attaching goes. */
export interface AttachStatus {
  text: string;
  failed?: boolean;
}

/** Stores a file and returns the path by which a message names it. */
export type KeepFile = (file: File) => string | Promise<string>;

/** Where the attach key and the clip recorder put their files, and whom they tell. */
export interface AttachTarget {
  /** The key of the box's draft. */
  draftKey: string;
  onFiles: (paths: string[], purpose: string) => void;
  onStatus: (status: AttachStatus | null) => void;
  /** Used in place of an upload. */
  keep?: KeepFile;
  /** The server to upload to. */
  server?: string;
}

/** Keeps or uploads a file, and returns its path. */
export async function storeFile(
  file: File,
  { keep, server = currentServerBase() }: Pick<AttachTarget, 'keep' | 'server'>,
): Promise<string> {
  if (keep) return keep(file);
  const { path } = await uploadFile(file, server);
  keepPicture(path, server, file);
  return path;
}

/** `sentIn` is the message that has left the box before the file was there. */
const upload = v.object({
  draftKey: v.string(),
  purpose: text,
  sentIn: text,
  page: v.string(),
  at: v.number(),
  name: v.string(),
  /** The device has it, too, and brings it back by itself. */
  kept: flag,
});

/** The files that are being uploaded now. A phone may end the page at any moment. */
const uploads = storedStore('mivora.composer.uploads', validItems(upload), []);

/** Call it when an upload begins, and the returned function when the file is stored or given up. */
export function noteUpload(draftKey: string, name: string, sentIn = '', kept = false): () => void {
  const purpose = boxOf(draftKey).id();
  const noted = { draftKey, purpose, sentIn, page: pageId(), at: Date.now(), name, kept };
  const isNoted = (one: typeof noted) => one.page === noted.page && one.at === noted.at && one.name === name;
  uploads.set((all) => [...all, noted]);
  return () => uploads.set((all) => all.filter((one) => !isNoted(one)));
}

/** What is on its way into a box counts only for what it was chosen for. */
const belongsTo = (one: { draftKey: string; sentIn: string; purpose?: string }, draftKey: string, sentIn: string) =>
  one.draftKey === draftKey && one.sentIn === sentIn && (sentIn || (one.purpose ?? '') === boxOf(draftKey).id());

const isOwnUpload = (one: v.InferOutput<typeof upload>, draftKey: string, sentIn: string) =>
  one.page === pageId() && belongsTo(one, draftKey, sentIn);

/** Says which files didn't reach a box because their page has ended. */
function reportCutOff(draftKey: string, report: (why: string) => void): void {
  const others = uploads.get().filter((one) => one.draftKey === draftKey && one.page !== pageId());
  for (const page of new Set(others.map((one) => one.page))) {
    const isLost = (one: (typeof others)[number]) => one.draftKey === draftKey && one.page === page;
    whenPageEnds(page, Math.max(...others.filter(isLost).map(({ at }) => at)), () => {
      const lost = uploads.get().filter(isLost);
      uploads.set((all) => all.filter((one) => !isLost(one)));
      // A message says so itself.
      const name = formatItems(lost.flatMap((one) => (one.sentIn || one.kept ? [] : one.name)));
      if (name) report(`${translate('share.upload.failed', { name })}. ${translate('share.upload.cutOff')}`);
    });
  }
}

/** A file or voice clip on its way into a box, or to the one message that has left the box before it was there. */
interface Incoming {
  draftKey: string;
  /** What it was chosen for; empty for a new message. */
  purpose: string;
  /** The id of that message; empty while it belongs to the box. */
  sentIn: string;
  /** Resolves to whether its box or message has it, or the user has thrown it away. After a failure it tries again. */
  finish: () => Promise<boolean>;
  /** Why its message doesn't have it. */
  failure: string;
  /** The attached file whose place it takes, and where that was once it has gone. */
  replaces?: string;
  place?: number;
}

/** They outlive the composer, because the user may leave and return during an upload. So does the status. */
const incoming = new Set<Incoming>();
const statuses = createStore<Readonly<Record<string, AttachStatus | null>>>({});

/** Changes the files of a message that has left its box. */
function changeFiles(draftKey: string, sentIn: string, change: (files: string[]) => string[]): void {
  const { words, files } = splitSharedFiles(findSend(draftKey, sentIn)?.text ?? '');
  patchSend(draftKey, sentIn, { text: joinSharedFiles(words, change(files)) });
}

/** Makes sends from a box wait for a file or clip. */
export function addIncoming(draftKey: string, finish: Incoming['finish'], replaces?: string) {
  const added: Incoming = { draftKey, purpose: boxOf(draftKey).id(), sentIn: '', finish, failure: '', replaces };
  incoming.add(added);
  return {
    /** The message that it belongs to, if that is no longer the box. */
    sentIn: () => added.sentIn,
    deliver: (paths: string[], toBox: AttachTarget['onFiles']) =>
      added.sentIn ? addFiles(draftKey, added.sentIn, paths) : toBox(paths, added.purpose),
    /** Puts files in the place of one that the box or message has already. */
    replace(old: string, paths: string[]) {
      const place = (files: string[]) =>
        files.includes(old)
          ? files.flatMap((path) => (path === old ? paths : path))
          : files.toSpliced(added.place ?? files.length, 0, ...paths);
      const { sentIn, purpose } = added;
      if (!sentIn) return void boxOf(draftKey).change(purpose, ({ words, files }) => ({ words, files: place(files) }));
      changeFiles(draftKey, sentIn, place);
    },
    tell(status: AttachStatus | null, toBox: AttachTarget['onStatus']) {
      added.failure = status?.failed ? status.text : '';
      if (!added.sentIn) toBox(status);
    },
    done: () => void incoming.delete(added),
  };
}

const findShare = (id: string) => shareUploads.get().find((upload) => upload.id === id);

/** Files shared from other apps have a queue of their own. A refused one lies in the box until it is retried. */
const sharesOf = (draftKey: string, sentIn: string) =>
  shareUploads.get().filter((one) => belongsTo(one, draftKey, sentIn) && (sentIn || !isRefused(one)));

const incomingShare = ({ id, draftKey, purpose, sentIn }: ShareUpload): Incoming => ({
  draftKey,
  purpose,
  sentIn,
  async finish() {
    if (!shareQueue.sending.get().includes(id) && findShare(id)) void shareQueue.send(id);
    await storeHolds(shareQueue.sending, (ids) => !ids.includes(id));
    return !findShare(id);
  },
  get failure() {
    return findShare(id)?.error ?? '';
  },
});

/** The files on their way into a box, or to a message that has left it. */
export const incomingOf = (draftKey: string, sentIn = ''): Incoming[] => [
  ...[...incoming].filter((one) => belongsTo(one, draftKey, sentIn)),
  ...sharesOf(draftKey, sentIn).map(incomingShare),
];

/** The names of the files that are on their way into a box. */
export const incomingNames = (draftKey: string) => [
  ...uploads.get().flatMap((one) => (isOwnUpload(one, draftKey, '') ? one.name : [])),
  ...sharesOf(draftKey, '').map(({ file }) => file.name),
];

/** Gives the files on their way into a box to the message that leaves it, or those of a message back to the box. */
export function moveIncoming(draftKey: string, from: string, to: string): void {
  const shares = sharesOf(draftKey, from);
  // Those that return belong to the words that the box holds by now.
  const place = { sentIn: to, purpose: boxOf(draftKey).id() };
  shareUploads.set((all) => all.map((one) => (shares.includes(one) ? { ...one, ...place } : one)));
  uploads.set((all) => all.map((one) => (isOwnUpload(one, draftKey, from) ? { ...one, ...place } : one)));
  for (const one of incoming) {
    if (!belongsTo(one, draftKey, from)) continue;
    Object.assign(one, place);
    // The page may end before the edited photo is there, and the first one must not go in its place.
    const { replaces } = one;
    if (!to || !replaces) continue;
    changeFiles(draftKey, to, (files) => {
      one.place = Math.max(0, files.indexOf(replaces));
      return files.filter((path) => path !== replaces);
    });
  }
  if (!from) clearStatus(draftKey);
  if (!to) shareQueue.resume(shares.map(({ id }) => id));
}

/** Gives up the files of a message that the user has given up. */
export function dropIncoming(draftKey: string, sentIn: string): void {
  for (const { id } of sharesOf(draftKey, sentIn)) shareQueue.remove(id);
  for (const one of incoming) if (one.draftKey === draftKey && one.sentIn === sentIn) incoming.delete(one);
}

async function finishIncoming(draftKey: string): Promise<boolean> {
  for (let files = incomingOf(draftKey); files.length; files = incomingOf(draftKey)) {
    const arrived = await Promise.all(files.map(({ finish }) => finish()));
    if (arrived.includes(false)) return false;
  }
  return true;
}

/** Why a file did not reach a box. */
export const failureOf = (draftKey: string) => {
  const status = statuses.get()[draftKey];
  const shared = shareUploads.get().find((one) => one.draftKey === draftKey && !one.sentIn && one.error);
  return (status?.failed && status.text) || shared?.error || '';
};

/** What was said of a box's files is over: also of one that was refused, without which its message goes. */
export const clearStatus = (draftKey: string) =>
  statuses.set((all) => (all[draftKey] ? { ...all, [draftKey]: null } : all));

/** Nobody shows it any more. */
const clearFailure = (draftKey: string) =>
  statuses.set((all) => (all[draftKey]?.failed ? { ...all, [draftKey]: null } : all));

/** The status line of a box's attachments, and the function that sets it. A failure goes with the composer that shows it. */
export function useAttachStatus(draftKey: string) {
  const setStatus = (status: AttachStatus | null) => statuses.set((all) => ({ ...all, [draftKey]: status }));
  useEffect(() => {
    reportCutOff(draftKey, (text) => statuses.set((all) => ({ ...all, [draftKey]: { text, failed: true } })));
    return () => clearFailure(draftKey);
  }, [draftKey]);
  return [useStore(statuses, (all) => all[draftKey] ?? null), setStatus] as const;
}

/**
 * Waits for the files that belong to the words in a box. Resolves to whether to go on: not if a file failed, if the user
 * has typed meanwhile, or once `withdrawn` resolves.
 */
export async function waitForFiles(draftKey: string, withdrawn = new Promise<false>(() => {})): Promise<boolean> {
  const box = boxOf(draftKey);
  const shown = () => ({ words: box.content().words.trim(), target: box.target() });
  const then = shown();
  let unsubscribe = () => {};
  const changed = new Promise<false>((resolve) => {
    unsubscribe = box.subscribe(() => sameJson(shown(), then) || resolve(false));
  });
  const ready = await Promise.race([changed, withdrawn, finishIncoming(draftKey)]);
  unsubscribe();
  if (ready) clearStatus(draftKey);
  return ready;
}

/**
 * Lets what takes the words out of a box wait for their files. `filesReady` resolves to whether to go on: also not if the
 * user has left meanwhile, or if another call is waiting already.
 */
export function useFilesReady(draftKey: string) {
  const [wait] = useState(() => createStore<{ draftKey: string; leave: () => void } | null>(null));
  useEffect(
    () => () => {
      if (wait.get()?.draftKey === draftKey) wait.get()?.leave();
    },
    [wait, draftKey],
  );

  const filesReady = async (): Promise<boolean> => {
    if (wait.get()) return false;
    if (!incomingOf(draftKey).length) return waitForFiles(draftKey);
    const withdrawn = new Promise<false>((resolve) => wait.set({ draftKey, leave: () => resolve(false) }));
    const ready = await waitForFiles(draftKey, withdrawn);
    wait.set(null);
    return ready;
  };
  return { isWaiting: useStore(wait, (now) => now !== null), filesReady };
}
