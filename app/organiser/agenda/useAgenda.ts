import { useState } from 'react';
import { fetchOrgView, isOrgHeading, setOrgState, triggerNote } from '~/core/api/organiser/org';
import { errorText } from '~/core/model/apiError';
import { useFeature } from '~/core/net/features/featureHooks';
import { isSameServer } from '~/core/net/routing/byServer';
import { serviceServer, shownServer, useServiceKey } from '~/core/net/routing/serviceServers';
import { formatCalendarDay, formatDay } from '~/i18n/formatCalendarDay';
import { type Translate, translate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { usePoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { useLoad } from '~/lib/async/useLoad';
import { useToday } from '~/lib/clock';
import { useStore } from '~/lib/store';
import { localDay } from '~/lib/time';
import { doneStateFor, type OrgConfig, orgConfig, orgDoneStates, useOrgConfig } from '~/organiser/note/orgConfig';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';
import {
  type AgendaEntry,
  agendaView,
  changes,
  type ListedEntry,
  lastReads,
  noteInLists,
  shownTitle,
} from './orgLists';

export const agendaKey = ({ path, at }: Pick<ListedEntry, 'path' | 'at'>) => `${path}:${at}`;

/** What is due by `today`, and what comes later. An item without a date is due. */
export function splitAgenda(items: AgendaEntry[], today: string) {
  const isDue = ({ overdue, date }: AgendaEntry) => overdue || date <= today;
  return { due: items.filter(isDue), later: items.filter((item) => !isDue(item)) };
}

/** Leaves out what is done. A list that is behind still has what was just marked so. */
export function openItems<Item extends ListedEntry>(items: Item[], config: OrgConfig): Item[] {
  const doneStates = orgDoneStates(config);
  return items.filter(({ state }) => !doneStates.has(state));
}

/** The heading of a day after today. */
export function dayTitle(t: Translate, day: string, today: string): string {
  const dayBefore = new Date(new Date(`${day}T12:00`).getTime() - 86_400_000);
  if (localDay(dayBefore) === today) return t('org.tomorrow');
  return formatCalendarDay(day, { weekday: 'short', day: 'numeric', month: 'short' }) ?? day;
}

interface DoneToast {
  text: string;
  undo?: () => void;
  failed?: boolean;
  /** The service's key when the item was marked done. Undo would reach another server once it has changed. */
  key?: number;
}

/** Marks an item done on the server. `revert` is absent where that set off more than a change of its state. */
async function sendDone(item: AgendaEntry) {
  const { server, path, at, title, state } = item;
  const shown = shownTitle(item);
  const change = await setOrgState(item, doneStateFor(orgConfig(server), path));
  if (change.repeated) return { text: translate('thread.nextOn', { title: shown, date: formatDay(change.next) }) };
  const text = translate('thread.doneTitle', { title: shown });
  const triggered = triggerNote(change);
  if (triggered) return { text: `${text} · ${triggered}` };
  return { text, revert: () => setOrgState({ path: change.path || path, at: change.at ?? at, title }, state) };
}

const refreshMs = 60_000;

async function readView(view: string, withDone: boolean, signal: AbortSignal) {
  const items = await changes.read(view, serviceServer('/org'), async () => {
    const answer = await fetchOrgView(view, { done: withDone, signal });
    const server = shownServer('/org');
    return answer.items.map((item) => ({ ...item, server }));
  });
  const server = shownServer('/org');
  const read = { server, items, today: localDay(new Date()) };
  if (!signal.aborted) lastReads.set((reads) => ({ ...reads, [view]: read }));
  return read;
}

/**
 * Finds an item of a list in later ones. Its place in the file changes with what stands above it, its date when it repeats. Only
 * among items that look alike, the place tells which.
 */
function findAgain(item: AgendaEntry, list: ListedEntry[]): (other: ListedEntry) => boolean {
  const isAlike = (other: ListedEntry) =>
    (['path', 'title', 'date', 'time'] as const).every((field) => item[field] === other[field]);
  const isAlone = list.filter(isAlike).length < 2;
  return (other) => isAlike(other) && (isAlone || other.at === item.at);
}

/**
 * Marks items of a view done: each has its done state at once, and a toast tells the outcome. A refusal stays until the user
 * has dismissed it or tries again, whatever they have marked done since. `refresh` follows every change.
 */
function useMarkDone(view: string, refresh: () => void) {
  const serviceKey = useServiceKey();
  const [done, setDone] = useState<DoneToast>();
  const [refused, setRefused] = useState<{ key: string; text: string }[]>([]);
  const beginLate = useLateFailure();

  /** Returns what takes the failure of a change of this item. */
  const begin = (item: AgendaEntry) => {
    const key = agendaKey(item);
    const forget = (all: typeof refused) => all.filter((other) => other.key !== key);
    setRefused(forget);
    const title = shownTitle(item);
    const report = beginLate(title);
    return (failure: unknown) => {
      const text = translate('common.labelled', { label: title, value: errorText(failure) });
      setRefused((all) => [...forget(all), { key, text }]);
      report.failed(toError(failure));
    };
  };

  const markDone = async (item: AgendaEntry) => {
    const { server, path, state } = item;
    const list = changes.now(view, server) ?? [];
    const isItem = findAgain(item, list);
    const index = list.findIndex(isItem);
    const withState = (state: string) => (items: ListedEntry[]) =>
      items.map((other) => (isItem(other) ? { ...other, state } : other));
    const done = withState(doneStateFor(orgConfig(server), path));
    const open = withState(state);
    const backInPlace = (items: ListedEntry[]) => (items.some(isItem) ? open(items) : items.toSpliced(index, 0, item));
    const undo = async (revert: () => Promise<unknown>) => {
      setDone(undefined);
      const change = changes.make(view, server, backInPlace, revert).then(() => noteInLists(server, open, view));
      await change.catch(begin(item));
      refresh();
    };
    const outcome = await changes.make(view, server, done, () => sendDone(item)).catch(begin(item));
    if (outcome) {
      const { text, revert } = outcome;
      noteInLists(server, done, view);
      setDone({ text, undo: revert && (() => undo(revert)), key: serviceKey });
    }
    refresh();
  };

  const [refusal] = refused;
  const toast: DoneToast | undefined = refusal ? { text: refusal.text, failed: true } : done;
  return {
    markDone,
    toast: toast && { ...toast, undo: toast.key === serviceKey ? toast.undo : undefined },
    dismiss: () => (refusal ? setRefused((all) => all.filter((other) => other !== refusal)) : setDone(undefined)),
  };
}

export type MarkDone = ReturnType<typeof useMarkDone>;

/**
 * One of the server's lists of notes and tasks; `withDone` asks for what is done, too. Nothing is read from a server without
 * the Organiser.
 */
export function useOrgView(view: string, withDone = false) {
  const from = useServiceServer('/org');
  const offered = useFeature('org', from);
  const serviceKey = useServiceKey();
  const load = useLoad(offered ? [serviceKey, view, withDone] : null, (signal) => readView(view, withDone, signal));
  const { error, loading, reload } = load;
  usePoller(
    async () => loading || reload(),
    () => refreshMs,
    { enabled: offered },
  );
  const marking = useMarkDone(view, reload);
  // What is marked done goes to the server that has answered last.
  const kept = useStore(lastReads, ({ [view]: read }) =>
    read && isSameServer(read.server, shownServer('/org')) ? read : undefined,
  );
  const read = load.data ?? kept;
  const server = read?.server ?? from;
  const items = changes.useOver(view, server, offered ? read?.items : undefined);
  return { offered, server, items, readOn: read?.today, today: useToday(), error, loading, reload, marking };
}

export type Agenda = ReturnType<typeof useAgenda>;

/** The user's agenda, without what is done. */
export function useAgenda() {
  const { items, readOn = '', ...view } = useOrgView(agendaView);
  const config = useOrgConfig(items?.length ? view.server : null);
  // The server could not call overdue what has become so since.
  const hasPassed = ({ date }: AgendaEntry) => date >= readOn && date < view.today;
  const open = items && openItems(items.filter(isOrgHeading), config);
  const dated = open?.map((item) => (hasPassed(item) ? { ...item, overdue: true } : item));
  return { ...view, config, data: dated && splitAgenda(dated, view.today) };
}
