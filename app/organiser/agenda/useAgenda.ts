import { useState } from 'react';
import { fetchOrgView, isOrgHeading, type OrgHeading, setOrgState, triggerNote } from '~/core/api/organiser/org';
import { errorText } from '~/core/net/apiError';
import { useFeature } from '~/core/net/features/featureHooks';
import { useCurrentServerBase } from '~/core/pairing/pairings';
import { serverStore } from '~/core/pairing/serverStore';
import { formatDay, type Translate, translate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useLoad } from '~/lib/async/useLoad';
import { useStore } from '~/lib/store';
import { localDay } from '~/lib/time';
import { doneStateFor, orgConfig } from '~/organiser/note/orgConfig';

export const agendaKey = ({ path, at }: OrgHeading) => `${path}:${at}`;

/** What is due by `today`, and what comes later. An item without a date is due. */
function splitAgenda(items: OrgHeading[], today: string) {
  const isDue = ({ overdue, date }: OrgHeading) => overdue || date <= today;
  return { due: items.filter(isDue), later: items.filter((item) => !isDue(item)) };
}

/** The heading of a day after today. */
export function dayTitle(t: Translate, day: string, today: string): string {
  const dayBefore = new Date(new Date(`${day}T12:00`).getTime() - 86_400_000);
  return localDay(dayBefore) === today ? t('org.tomorrow') : formatDay(day);
}

interface DoneToast {
  text: string;
  undo?: () => void;
  failed?: boolean;
}

/** Marks an item done on the server. `revert` is absent where that set off more than a change of its state. */
async function sendDone({ path, at, title, state }: OrgHeading) {
  const change = await setOrgState(path, at, title, doneStateFor(orgConfig(), path));
  if (change.repeated) return { text: translate('thread.nextOn', { title, date: formatDay(change.next) }) };
  const text = translate('thread.doneTitle', { title });
  const triggered = triggerNote(change);
  if (triggered) return { text: `${text}. ${triggered}` };
  return { text, revert: () => setOrgState(change.path || path, change.at ?? at, title, state) };
}

const agendaRefreshMs = 60_000;

interface AgendaRead {
  items: OrgHeading[];
  /** The day on which it was read. */
  today: string;
}

/** Shown until the next read answers, so that the page does not jump when the user comes back to it. */
const lastRead = serverStore<AgendaRead | undefined>(undefined);

/** Marks Org items done: an item hides at once, and a toast tells the outcome. `refresh` follows every change. */
function useMarkDone(refresh: () => void) {
  /** Once the change has arrived, only a read from before it still needs to hide the item. */
  const [hidden, setHidden] = useState<{ key: string; sent?: { after?: AgendaRead } }[]>([]);
  const [toast, setToast] = useState<DoneToast>();
  const showFailure = (failure: unknown) => setToast({ text: errorText(failure), failed: true });

  const undo = async (revert: () => Promise<unknown>) => {
    setToast(undefined);
    await revert().catch(showFailure);
    refresh();
  };

  const markDone = async (item: OrgHeading) => {
    const key = agendaKey(item);
    setHidden((all) => [...all, { key }]);
    const done = await sendDone(item).catch(showFailure);
    const sent = { after: lastRead.get() };
    setHidden((all) => [...all.filter((other) => other.key !== key), ...(done ? [{ key, sent }] : [])]);
    if (done) {
      const { text, revert } = done;
      setToast({ text, undo: revert && (() => undo(revert)) });
    }
    refresh();
  };

  return {
    markDone,
    /** The items of a read that still show. */
    shownOf: (read: AgendaRead) => {
      const isHidden = (item: OrgHeading) =>
        hidden.some(({ key, sent }) => key === agendaKey(item) && (!sent || sent.after === read));
      return read.items.filter((item) => !isHidden(item));
    },
    toast,
    dismiss: () => setToast(undefined),
  };
}

export type MarkDone = ReturnType<typeof useMarkDone>;

export type Agenda = ReturnType<typeof useAgenda>;

/** The user's agenda, without what was just marked done. Nothing is read from a server without the Organiser. */
export function useAgenda() {
  const offered = useFeature('org');
  const server = useCurrentServerBase();
  const load = useLoad(offered ? server : null, async (signal) => {
    const { items } = await fetchOrgView('agenda', { signal });
    const read = { items: items.filter(isOrgHeading), today: localDay(new Date()) };
    if (!signal.aborted) lastRead.set(read);
    return read;
  });
  const { error, loading, reload } = load;
  usePoller(
    async () => loading || reload(),
    () => agendaRefreshMs,
    { enabled: offered },
  );
  const marking = useMarkDone(reload);
  const kept = useStore(lastRead);
  const read = load.data ?? kept;
  const today = read?.today ?? '';
  const data = offered && read ? splitAgenda(marking.shownOf(read), today) : undefined;
  return { offered, data, today, error, reload, marking };
}
