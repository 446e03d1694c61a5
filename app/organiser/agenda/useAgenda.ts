import { useState } from 'react';
import { fetchOrgView, isOrgHeading, type OrgHeading, setOrgState, triggerNote } from '~/core/api/organiser/org';
import { errorText } from '~/core/model/apiError';
import { useFeature } from '~/core/net/features/featureHooks';
import { isSameServer } from '~/core/net/routing/byServer';
import { changesOver } from '~/core/net/routing/changesOver';
import { serviceServer, shownServer, useServiceKey } from '~/core/net/routing/serviceServers';
import { serverStore } from '~/core/servers/serverStore';
import { formatDay, type Translate, translate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { usePoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { useLoad } from '~/lib/async/useLoad';
import { useStore } from '~/lib/store';
import { localDay } from '~/lib/time';
import { doneStateFor, orgConfig } from '~/organiser/note/orgConfig';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';

/** A heading, with the address of the server that has it. */
export type AgendaEntry = OrgHeading & { server: string };

export const agendaKey = ({ path, at }: OrgHeading) => `${path}:${at}`;

/** What is due by `today`, and what comes later. An item without a date is due. */
function splitAgenda(items: AgendaEntry[], today: string) {
  const isDue = ({ overdue, date }: AgendaEntry) => overdue || date <= today;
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
  /** The service's key when the item was marked done. Undo would reach another server once it has changed. */
  key?: number;
}

/** Marks an item done on the server. `revert` is absent where that set off more than a change of its state. */
async function sendDone({ server, path, at, title, state }: AgendaEntry) {
  const change = await setOrgState(path, at, title, doneStateFor(orgConfig(server), path));
  if (change.repeated) return { text: translate('thread.nextOn', { title, date: formatDay(change.next) }) };
  const text = translate('thread.doneTitle', { title });
  const triggered = triggerNote(change);
  if (triggered) return { text: `${text}. ${triggered}` };
  return { text, revert: () => setOrgState(change.path || path, change.at ?? at, title, state) };
}

const agendaRefreshMs = 60_000;

interface AgendaRead {
  server: string;
  items: AgendaEntry[];
  /** The day on which it was read. */
  today: string;
}

/** Shown until the next read answers, so that the page does not jump when the user comes back to it. */
const lastRead = serverStore<AgendaRead | undefined>(undefined);

const changes = changesOver<AgendaEntry[]>();

async function readAgenda(signal: AbortSignal): Promise<AgendaRead> {
  const items = await changes.read(serviceServer('/org'), async () => {
    const answer = await fetchOrgView('agenda', { signal });
    const server = shownServer('/org');
    return answer.items.filter(isOrgHeading).map((item) => ({ ...item, server }));
  });
  const server = shownServer('/org');
  const read = { server, items, today: localDay(new Date()) };
  if (!signal.aborted) lastRead.set(read);
  return read;
}

/**
 * Finds an item of a list in later ones. Its place in the file changes with what stands above it, its date when it repeats. Only
 * among items that look alike, the place tells which.
 */
function findAgain(item: AgendaEntry, list: AgendaEntry[]): (other: AgendaEntry) => boolean {
  const isAlike = (other: AgendaEntry) =>
    (['path', 'title', 'date', 'time'] as const).every((field) => item[field] === other[field]);
  const isAlone = list.filter(isAlike).length < 2;
  return (other) => isAlike(other) && (isAlone || other.at === item.at);
}

/**
 * Marks Org items done: an item hides at once, and a toast tells the outcome. A refusal stays until the user has dismissed
 * it or tries again, whatever they have marked done since. `refresh` follows every change.
 */
function useMarkDone(refresh: () => void) {
  const serviceKey = useServiceKey();
  const [done, setDone] = useState<DoneToast>();
  const [refused, setRefused] = useState<{ key: string; text: string }[]>([]);
  const beginLate = useLateFailure();

  /** Returns what takes the failure of a change of this item. */
  const begin = (item: AgendaEntry) => {
    const key = agendaKey(item);
    const forget = (all: typeof refused) => all.filter((other) => other.key !== key);
    setRefused(forget);
    const report = beginLate(item.title);
    return (failure: unknown) => {
      const text = translate('common.labelled', { label: item.title, value: errorText(failure) });
      setRefused((all) => [...forget(all), { key, text }]);
      report.failed(toError(failure));
    };
  };

  const markDone = async (item: AgendaEntry) => {
    const list = lastRead.get()?.items ?? [];
    const isItem = findAgain(item, list);
    const index = list.findIndex(isItem);
    const without = (items: AgendaEntry[]) => items.filter((other) => !isItem(other));
    const withItem = (items: AgendaEntry[]) => (items.some(isItem) ? items : items.toSpliced(index, 0, item));
    const undo = async (revert: () => Promise<unknown>) => {
      setDone(undefined);
      await changes.make(item.server, withItem, revert).catch(begin(item));
      refresh();
    };
    const outcome = await changes.make(item.server, without, () => sendDone(item)).catch(begin(item));
    if (outcome) {
      const { text, revert } = outcome;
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

export type Agenda = ReturnType<typeof useAgenda>;

/** The user's agenda, without what was just marked done. Nothing is read from a server without the Organiser. */
export function useAgenda() {
  const offered = useFeature('org', useServiceServer('/org'));
  const serviceKey = useServiceKey();
  const load = useLoad(offered ? [serviceKey] : null, readAgenda);
  const { error, loading, reload } = load;
  usePoller(
    async () => loading || reload(),
    () => agendaRefreshMs,
    { enabled: offered },
  );
  const marking = useMarkDone(reload);
  // What is marked done goes to the server that has answered last.
  const kept = useStore(lastRead, (read) =>
    read && isSameServer(read.server, shownServer('/org')) ? read : undefined,
  );
  const read = load.data ?? kept;
  const today = read?.today ?? '';
  const items = changes.useOver(read?.server ?? '', read?.items);
  const data = offered && items ? splitAgenda(items, today) : undefined;
  return { offered, data, today, error, reload, marking };
}
