import { useState } from 'react';
import { fetchOrgView, isOrgHeading, type OrgHeading, setOrgState, triggerNote } from '~/core/api/organiser/org';
import { errorText } from '~/core/net/apiError';
import { useFeature } from '~/core/net/features/featureHooks';
import { isSameServer } from '~/core/net/routing/byServer';
import { useServiceKey } from '~/core/net/routing/serviceServers';
import { serverStore } from '~/core/pairing/serverStore';
import { formatDay, type Translate, translate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { usePoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { useLoad } from '~/lib/async/useLoad';
import { useStore } from '~/lib/store';
import { localDay } from '~/lib/time';
import { doneStateFor, orgConfig } from '~/organiser/note/orgConfig';
import { shownServer, useServiceServer } from '~/shell/controls/servers/serviceServer';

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

async function readAgenda(signal: AbortSignal): Promise<AgendaRead> {
  const answer = await fetchOrgView('agenda', { signal });
  const server = shownServer('/org');
  const items = answer.items.filter(isOrgHeading).map((item) => ({ ...item, server }));
  const read = { server, items, today: localDay(new Date()) };
  if (!signal.aborted) lastRead.set(read);
  return read;
}

/**
 * Marks Org items done: an item hides at once, and a toast tells the outcome. A refusal stays until the user has dismissed
 * it or tries again, whatever they have marked done since. `refresh` follows every change.
 */
function useMarkDone(refresh: () => void) {
  const serviceKey = useServiceKey();
  /** Once the change has arrived, only a read from before it still needs to hide the item. */
  const [hidden, setHidden] = useState<{ key: string; sent?: { after?: AgendaRead } }[]>([]);
  const [done, setDone] = useState<DoneToast>();
  const [refused, setRefused] = useState<{ key: string; text: string }[]>([]);
  const beginLate = useLateFailure();

  /** Returns what takes the failure of a change of this item. */
  const begin = (item: AgendaEntry) => {
    const key = agendaKey(item);
    const forget = (all: typeof refused) => all.filter((other) => other.key !== key);
    setRefused(forget);
    const tellLate = beginLate(item.title);
    return (failure: unknown) => {
      const text = translate('common.labelled', { label: item.title, value: errorText(failure) });
      setRefused((all) => [...forget(all), { key, text }]);
      tellLate(toError(failure));
    };
  };

  const undo = async (item: AgendaEntry, revert: () => Promise<unknown>) => {
    setDone(undefined);
    await revert().catch(begin(item));
    refresh();
  };

  const markDone = async (item: AgendaEntry) => {
    const key = agendaKey(item);
    setHidden((all) => [...all, { key }]);
    const outcome = await sendDone(item).catch(begin(item));
    const sent = { after: lastRead.get() };
    setHidden((all) => [...all.filter((other) => other.key !== key), ...(outcome ? [{ key, sent }] : [])]);
    if (outcome) {
      const { text, revert } = outcome;
      setDone({ text, undo: revert && (() => undo(item, revert)), key: serviceKey });
    }
    refresh();
  };

  const [refusal] = refused;
  const toast: DoneToast | undefined = refusal ? { text: refusal.text, failed: true } : done;
  return {
    markDone,
    /** The items of a read that still show. */
    shownOf: (read: AgendaRead) => {
      const isHidden = (item: OrgHeading) =>
        hidden.some(({ key, sent }) => key === agendaKey(item) && (!sent || sent.after === read));
      return read.items.filter((item) => !isHidden(item));
    },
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
  const data = offered && read ? splitAgenda(marking.shownOf(read), today) : undefined;
  return { offered, data, today, error, reload, marking };
}
