import { useEffect, useEffectEvent, useState } from 'react';
import { fetchOrgView, isOrgHeading, type OrgHeading, setOrgState, triggerNote } from '~/core/api/organiser/org';
import { errorText } from '~/core/net/apiError';
import { useFeature } from '~/core/net/features/featureHooks';
import { serverStore } from '~/core/pairing/serverStore';
import { formatDate, type Translate, translate } from '~/i18n/runtime';
import { startPoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { isPageVisible } from '~/lib/dom/visibility';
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
  // Noon, so that a change of the clocks cannot move it to another day.
  const date = new Date(`${day}T12:00`);
  if (Number.isNaN(date.getTime())) return day;
  const isTomorrow = localDay(new Date(date.getTime() - 86_400_000)) === today;
  return isTomorrow ? t('org.tomorrow') : formatDate(date, { weekday: 'long', day: 'numeric', month: 'long' });
}

interface DoneToast {
  text: string;
  undo?: () => void;
  failed?: boolean;
}

/** Marks an item done on the server. `revert` is absent where that set off more than a change of its state. */
async function sendDone({ path, at, title, state }: OrgHeading) {
  const change = await setOrgState(path, at, title, doneStateFor(orgConfig(), path));
  if (change.repeated) return { text: translate('thread.nextOn', { title, date: change.next }) };
  const text = translate('thread.doneTitle', { title });
  const triggered = triggerNote(change);
  if (triggered) return { text: `${text}. ${triggered}` };
  return { text, revert: () => setOrgState(change.path || path, change.at ?? at, title, state) };
}

/** Marks Org items done: an item hides at once, and a toast tells the outcome. `refresh` follows every change. */
function useMarkDone(refresh: () => void) {
  const [hidden, setHidden] = useState<{ key: string; sent: boolean }[]>([]);
  const [toast, setToast] = useState<DoneToast>();
  const showFailure = (failure: unknown) => setToast({ text: errorText(failure), failed: true });

  const undo = async (revert: () => Promise<unknown>) => {
    setToast(undefined);
    await revert().catch(showFailure);
    refresh();
  };

  const markDone = async (item: OrgHeading) => {
    const key = agendaKey(item);
    setHidden((all) => [...all, { key, sent: false }]);
    const done = await sendDone(item).catch(showFailure);
    setHidden((all) => [...all.filter((other) => other.key !== key), ...(done ? [{ key, sent: true }] : [])]);
    if (done) {
      const { text, revert } = done;
      setToast({ text, undo: revert && (() => undo(revert)) });
    }
    refresh();
  };

  return {
    markDone,
    isHidden: (item: OrgHeading) => hidden.some(({ key }) => key === agendaKey(item)),
    /** Call it with every fresh list. Items whose change is still on its way stay hidden. */
    resetHidden: () => setHidden((all) => all.filter(({ sent }) => !sent)),
    toast,
    dismiss: () => setToast(undefined),
  };
}

export type MarkDone = ReturnType<typeof useMarkDone>;

const agendaRefreshMs = 60_000;

interface AgendaRead {
  items?: OrgHeading[];
  today?: string;
  error?: Error;
}

/** Shown until the next read answers, so that the page does not jump when the user comes back to it. */
const lastRead = serverStore<AgendaRead>({});

/** Reads the agenda now and every minute while the page is visible. Returns a function that stops and aborts. */
function pollAgenda(onRead: (read: AgendaRead) => void): () => void {
  const read = async (signal: AbortSignal) => {
    if (!isPageVisible()) return;
    const result = await fetchOrgView('agenda', { signal }).then(
      ({ items }) => ({ items: items.filter(isOrgHeading), today: localDay(new Date()), error: undefined }),
      (failure) => ({ error: toError(failure) }),
    );
    if (!signal.aborted) onRead(result);
  };
  return startPoller(read, () => agendaRefreshMs).stop;
}

export type Agenda = ReturnType<typeof useAgenda>;

/** The user's agenda, without what was just marked done. Nothing is read from a server without the Organiser. */
export function useAgenda() {
  const offered = useFeature('org');
  const [{ items, today = '', error }, setRead] = useState(lastRead.get);
  const [round, setRound] = useState(0);
  const reload = () => setRound((last) => last + 1);
  const marking = useMarkDone(reload);

  const onRead = useEffectEvent((read: AgendaRead) => {
    setRead((last) => ({ ...last, ...read }));
    if (!read.items) return;
    lastRead.set(read);
    marking.resetHidden();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new round drops the read in flight and starts another
  useEffect(() => (offered ? pollAgenda((read) => onRead(read)) : undefined), [offered, round]);

  const shown = offered ? items?.filter((item) => !marking.isHidden(item)) : undefined;
  return { offered, data: shown && splitAgenda(shown, today), today, error, reload, marking };
}
