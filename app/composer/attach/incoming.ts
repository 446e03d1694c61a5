import { useEffect, useState } from 'react';
import { draftStore } from '~/core/sessions/drafts/drafts';
import { shareQueue, shareUploads } from '~/core/share/sharedUploads';
import { boxTarget, boxText } from '~/core/thread/sends';
import { splitSharedFiles } from '~/core/thread/sharedFiles';
import { createStore, type ReadableStore, useStore } from '~/lib/store';
import type { AttachStatus } from './attachTarget';
import { reportCutOff } from './cutOffUploads';

/** A file or voice clip on its way into a box. */
interface Incoming {
  draftKey: string;
  /** Resolves to whether the box has it, or the user has thrown it away. */
  finish: () => Promise<boolean>;
}

/** They outlive the composer, because the user may leave and return during an upload. So does the status. */
const incoming = createStore<readonly Incoming[]>([]);
const statuses = createStore<Readonly<Record<string, AttachStatus | null>>>({});

/** Makes sends from a box wait for a file or clip. Returns a function that ends that. */
export function addIncoming(draftKey: string, finish: Incoming['finish']): () => void {
  const added = { draftKey, finish };
  incoming.set((all) => [...all, added]);
  return () => incoming.set((all) => all.filter((one) => one !== added));
}

/** Resolves as soon as a store holds such a value. */
export const storeHolds = <T>(store: ReadableStore<T>, test: (value: T) => boolean) =>
  new Promise<void>((resolve) => {
    const check = () => {
      if (!test(store.get())) return;
      unsubscribe();
      resolve();
    };
    const unsubscribe = store.subscribe(check);
    check();
  });

/** Files shared from other apps have a queue of their own. */
function incomingShares(draftKey: string): Incoming[] {
  const sending = shareQueue.sending.get();
  const shares = shareUploads.get().filter((upload) => upload.draftKey === draftKey && sending.includes(upload.id));
  return shares.map(({ id }) => ({
    draftKey,
    async finish() {
      await storeHolds(shareQueue.sending, (ids) => !ids.includes(id));
      return !shareUploads.get().some((upload) => upload.id === id);
    },
  }));
}

const incomingOf = (draftKey: string) => [
  ...incoming.get().filter((one) => one.draftKey === draftKey),
  ...incomingShares(draftKey),
];

async function finishIncoming(draftKey: string): Promise<boolean> {
  for (let files = incomingOf(draftKey); files.length; files = incomingOf(draftKey)) {
    const arrived = await Promise.all(files.map(({ finish }) => finish()));
    if (arrived.includes(false)) return false;
  }
  return true;
}

/** Something newer has happened to the box, or nobody shows it any more. */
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
 * Lets what takes the words out of a box wait for the files that belong to them. `filesReady` resolves to whether to go
 * on: not if a file failed, if the user has typed or left meanwhile, or if another call is waiting already.
 */
export function useFilesReady(draftKey: string) {
  const [wait] = useState(() => createStore<{ draftKey: string; withdraw: () => void } | null>(null));
  useEffect(
    () => () => {
      if (wait.get()?.draftKey === draftKey) wait.get()?.withdraw();
    },
    [wait, draftKey],
  );

  const waitForFiles = async (): Promise<boolean> => {
    if (wait.get()) return false;
    if (!incomingOf(draftKey).length) return true;
    const words = () => splitSharedFiles(boxText(draftKey)).words.trim();
    const draft = draftStore(draftKey);
    let unsubscribe = () => {};
    const [wordsThen, targetThen] = [words(), boxTarget(draft.get())];
    const ready = await new Promise<boolean>((resolve) => {
      const withdraw = () => resolve(false);
      unsubscribe = draft.subscribe(() => {
        if (words() !== wordsThen || boxTarget(draft.get()) !== targetThen) withdraw();
      });
      wait.set({ draftKey, withdraw });
      void finishIncoming(draftKey).then(resolve);
    });
    unsubscribe();
    wait.set(null);
    return ready;
  };
  const filesReady = async () => {
    const ready = await waitForFiles();
    // What is sent goes without the file that was refused before it.
    if (ready) clearFailure(draftKey);
    return ready;
  };
  return { isWaiting: useStore(wait, (now) => now !== null), filesReady };
}
