import { useState } from 'react';
import { mergeShares } from '~/core/files/sharedWords';
import { isSharedIn, type SharedItem, shareJob, waitingShares } from '~/core/native/files/shareIn';
import { shortQuote } from '~/core/notices/lateNews';
import { formatItems, translate } from '~/i18n/runtime';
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
  const { run, error } = useAction();
  /** `named` is for where something else shows by now. */
  const [outcome, setOutcome] = useState<{ note?: string; named?: string }>({});
  const [last, setLast] = useState<{ name: string; action: ShareAction }>();

  const start = (name: string, action: ShareAction, chosen: SharedItem[]) => {
    const items = waitingShares.get().filter((item) => isSharedIn(chosen, item));
    if (shareJob.get() || !items.length) return;
    setLast({ name, action });
    setOutcome({});
    const about = nameOf(items);
    const followed = follow(about);
    const work = async () => {
      shareJob.set({ action: name, items, status: '' });
      try {
        const { note, nameless, way, onOpen } = await action();
        // Something else was shared, too, and the user has yet to say where it goes.
        if (waitingShares.get().length) followed.leave();
        const opens = way && followed.isAwaited();
        // Without a next page, this one has to say what became of it.
        const result = note ?? (opens ? undefined : way?.offer);
        const named = result && nameless ? translate('common.labelled', { label: about, value: result }) : result;
        setOutcome({ note: result, named });
        if (way) followed.goTo({ ...way, replace: true });
        else if (named) followed.tellIfLeft({ text: named });
        if (opens) onOpen?.();
      } finally {
        shareJob.set(null);
      }
    };
    void run(name, work, about);
  };
  const retry = (items: SharedItem[]) => last && start(last.name, last.action, items);
  return { start, retry, last: last?.name, error, outcome };
}
