import { useState } from 'react';
import { mergeShares } from '~/core/files/sharedWords';
import { type SharedItem, shareJob, waitingShares } from '~/core/native/files/shareIn';
import { shortQuote } from '~/core/notices/lateNews';
import { formatItems } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useFollow } from '~/shell/notices/useFollow';
import type { ShareAction } from './actions';
import { filesOf } from './sharedItems';

/** How notices name what was shared. */
const nameOf = (items: SharedItem[]) =>
  shortQuote(mergeShares(items).text) || formatItems(filesOf(items).map(({ name }) => name));

/**
 * Runs the actions of the share page, one at a time, also for whoever leaves the page and comes back. `last` is the name of
 * the last one that began here.
 */
export function useShareAction() {
  const follow = useFollow();
  const { run, error, note, setNote } = useAction();
  const [last, setLast] = useState<{ name: string; action: ShareAction }>();

  const start = (name: string, action: ShareAction) => {
    const items = waitingShares.get();
    if (shareJob.get() || !items.length) return;
    setLast({ name, action });
    const about = nameOf(items);
    const followed = follow(about);
    const work = async () => {
      shareJob.set({ action: name, items, status: '' });
      try {
        const result = await action();
        setNote(result.note);
        if (!result.way) {
          if (result.note) followed.tellIfLeft({ text: result.note });
          return;
        }
        // Something else was shared meanwhile, and the user has yet to say where it goes.
        if (waitingShares.get().length) followed.leave();
        const opens = followed.isAwaited();
        followed.goTo({ ...result.way, replace: true });
        if (opens) result.onOpen?.();
      } finally {
        shareJob.set(null);
      }
    };
    void run(name, work, about);
  };
  const retry = () => last && start(last.name, last.action);
  return { start, retry, last: last?.name, error, note };
}
