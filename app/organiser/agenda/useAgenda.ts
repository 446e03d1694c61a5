import { useEffect, useEffectEvent, useState } from 'react';
import { fetchOrgView, isOrgHeading, type OrgHeading } from '~/core/api/organiser/org';
import { useFeature } from '~/core/net/features/featureHooks';
import { serverStore } from '~/core/pairing/serverStore';
import { startPoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { isPageVisible } from '~/lib/dom/visibility';
import { localDay } from '~/lib/localDay';
import { splitAgenda } from './agendaDays';
import { useMarkDone } from './useMarkDone';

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
