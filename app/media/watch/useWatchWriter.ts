import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { sendWatchAction, type WatchAction, type WatchItem } from '~/core/api/media/watch';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { useActionQueue } from '~/media/ui/useActionQueue';
import { markedTitle, type WatchWrite } from './watchItems';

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

// A row's id is only unique within one answer.
const keyOf = ({ kind, id, title }: WatchItem) => `${kind} ${id} ${title}`;

/** Runs the writes of the watch list and its sheets, each with a toast that can undo it. */
export function useWatchWriter(): WatchWriter {
  const t = useTranslate();
  const queue = useActionQueue();
  const [again, setAgain] = useState(0);
  const [toast, setToast] = useTimedState<WatchWriter['toast']>(toastMs);
  const [changed, setChanged] = useState<Record<string, Partial<WatchItem>>>({});

  const change = (item: WatchItem, fields: Partial<WatchItem>) =>
    setChanged((all) => ({ ...all, [keyOf(item)]: { ...all[keyOf(item)], ...fields } }));

  const send = (body: WatchAction, item: WatchItem | undefined, onDone: (undo: WatchAction | undefined) => void) =>
    queue.run(
      nameOf(body),
      async () => {
        const answer = await sendWatchAction(body);
        setAgain((count) => count + 1);
        if (answer.not_found) throw new Error(t('media.watchNotFound'));
        onDone(answer.undo);
      },
      item && markedTitle(t, item),
    );

  const takeBack = (undo: WatchAction, item: WatchItem | undefined) => {
    setToast();
    void send(undo, item, () => {
      if (item) change(item, { watched: item.watched, on_watchlist: item.on_watchlist });
      setToast({ text: t('media.watchUndone') });
    });
  };

  const write = ({ action: body, toast: text, changes }: WatchWrite) =>
    send(body, changes?.item, (undo) => {
      if (changes) change(changes.item, changes.marks);
      setToast({ text, undo: undo && (() => takeBack(undo, changes?.item)) });
    });

  return {
    isQueued: ({ action }) => queue.isQueued(nameOf(action)),
    queue,
    again,
    write,
    toast,
    change,
    changesOf: (item) => changed[keyOf(item)],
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
