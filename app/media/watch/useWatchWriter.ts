import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { sendWatchAction, type WatchAction, type WatchItem } from '~/core/api/media/watch';
import { longestLagMs } from '~/core/net/routing/changesOver';
import { serverStore } from '~/core/servers/serverStore';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { createStore, type Store, useStore } from '~/lib/store';
import { steadyNow } from '~/lib/time';
import { useActionQueue } from '~/media/ui/useActionQueue';
import { changeOwnLists } from './watchChanges';
import { itemKey, markedTitle, marksBefore, type WatchWrite } from './watchItems';

const toastMs = 6_000;

/** What the rows and sheets of the watch list need in order to write. */
export interface Writing {
  /** Whether this very write is under way or still to come. */
  isQueued: (write: WatchWrite) => boolean;
  /** Goes up with every answered write. */
  again: number;
  /** Resolves to whether the write succeeded. */
  write: (write: WatchWrite) => Promise<boolean>;
}

export interface WatchWriter extends Writing {
  queue: ReturnType<typeof useActionQueue>;
  toast: { text: string; undo?: () => void } | undefined;
  /** What is known about an item since it was loaded: the marks written here, and ids found later. */
  changesOf: (item: WatchItem) => Partial<WatchItem> | undefined;
  change: (item: WatchItem, fields: Partial<WatchItem>) => void;
}

const nameOf = (action: WatchAction) => JSON.stringify(action);

type Marks = Record<string, Partial<WatchItem>>;

const lastMarks = serverStore<{ marks: Store<Marks>; at: number } | undefined>(undefined);

/** The marks of the page before, if they are so new that this page may read lists without them. */
function marksForPage(): Store<Marks> {
  const last = lastMarks.get();
  return last && steadyNow() - last.at < longestLagMs ? last.marks : createStore<Marks>({});
}

/** Runs the writes of the watch list and its sheets, each with a toast that can undo it. */
export function useWatchWriter(): WatchWriter {
  const t = useTranslate();
  const queue = useActionQueue();
  const [again, setAgain] = useState(0);
  const [toast, setToast] = useTimedState<WatchWriter['toast']>(toastMs);
  const [marks] = useState(marksForPage);
  const changed = useStore(marks);

  const change = (item: WatchItem, fields: Partial<WatchItem>) => {
    marks.set((all) => ({ ...all, [itemKey(item)]: { ...all[itemKey(item)], ...fields } }));
    lastMarks.set({ marks, at: steadyNow() });
  };

  const send = (
    body: WatchAction,
    { action, changes, sendIn = (sendNow) => sendNow() }: WatchWrite,
    undoes: boolean,
    onDone: (undo: WatchAction | undefined) => void,
  ) =>
    queue.run(
      nameOf(body),
      async () => {
        const sendNow = async () => {
          const answer = await sendWatchAction(body);
          setAgain((count) => count + 1);
          if (answer.not_found) throw new Error(t('media.watchNotFound'));
          return answer;
        };
        const { undo } = await sendIn(() => changeOwnLists(action, undoes, changes?.item, sendNow), undoes);
        onDone(undo);
      },
      changes && markedTitle(t, changes.item),
    );

  const takeBack = (undo: WatchAction, written: WatchWrite) => {
    setToast();
    void send(undo, written, true, () => {
      if (written.changes) change(written.changes.item, marksBefore(written.changes));
      setToast({ text: t('media.watchUndone') });
    });
  };

  const write = (written: WatchWrite) =>
    send(written.action, written, false, (undo) => {
      const { changes, toast: text } = written;
      if (changes) change(changes.item, changes.marks);
      setToast({ text, undo: undo && (() => takeBack(undo, written)) });
    });

  return {
    isQueued: ({ action }) => queue.isQueued(nameOf(action)),
    queue,
    again,
    write,
    toast,
    change,
    changesOf: (item) => changed[itemKey(item)],
  };
}

/** Loads a view again after each write. Unlike a new key, this keeps its rows on screen. */
export function useReloadAfterWrite(again: number, reload: () => void): void {
  const seen = useRef(again);
  const reloadNow = useEffectEvent(reload);
  useEffect(() => {
    if (seen.current !== again) reloadNow();
    seen.current = again;
  }, [again]);
}
