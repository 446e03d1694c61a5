import { useState } from 'react';
import type { ActionFields } from '~/core/api/media/transport';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { usePlayer } from '~/media/player/MusicPlayer';
import { useActionQueue } from '~/media/ui/useActionQueue';
import { playFailureText } from './catalogTexts';

/** Plays and queues what a page of the catalogue lists, one after the other, and words how the last one went. */
export function useCatalogPlay() {
  const t = useTranslate();
  const player = usePlayer();
  const queue = useActionQueue();
  const [note, setNote] = useState<string>();
  /** `title` is what plays or is queued, and `done` says so. */
  const run = (name: string, request: () => Promise<unknown>, title: string, done: TextKey) =>
    queue.run(
      name,
      async () => {
        setNote(undefined);
        await request().catch((failure) => Promise.reject(new Error(playFailureText(t, failure))));
        setNote(t(done, { title }));
      },
      title,
    );
  const nameOf = (action: string, fields: ActionFields) => JSON.stringify([action, fields]);
  return {
    run,
    send: (action: string, fields: ActionFields, title: string, done: TextKey) =>
      void run(nameOf(action, fields), () => player.send(action, fields), title, done),
    isSending: (action: string, fields: ActionFields) => queue.isQueued(nameOf(action, fields)),
    isQueued: queue.isQueued,
    outcome: { error: queue.error, note },
  };
}

export type CatalogPlay = ReturnType<typeof useCatalogPlay>;
