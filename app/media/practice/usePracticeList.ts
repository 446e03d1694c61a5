import * as v from 'valibot';
import {
  fetchPractice,
  type PracticeCatalog,
  practiceCatalog,
  usePracticeChanges,
  withPracticeChanges,
} from '~/core/api/media/practice';
import { listKeys, readCacheEntry, writeCacheEntry } from '~/core/cache/db';
import { statusOf } from '~/core/model/apiError';
import { retryStatuses } from '~/core/net/request';
import { isSameServer } from '~/core/net/routing/byServer';
import { serviceServer, shownServer, useServiceKey } from '~/core/net/routing/serviceServers';
import { useReadingOn } from '~/devices/useReadingOn';
import { type Load, useLoad } from '~/lib/async/useLoad';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';
import { listOfflineVideos } from './video/offlineVideos';

export interface PracticeListState {
  /** Undefined while it loads, and when there is none. */
  list: PracticeCatalog | undefined;
  /**
   * Takes the catalogue that a change is answered with. It has to be asked for if the server only acknowledges the change, or
   * if its answer gets lost.
   */
  take: (change: Promise<PracticeCatalog>) => Promise<PracticeCatalog>;
  /** The server has no catalogue. */
  absent: boolean;
  /** The request for it. The list may still be the stored copy. */
  load: Omit<Load<PracticeCatalog>, 'setData'>;
}

/** Whether the server itself refused. A lost answer says nothing about what it has. */
function isRefusal(error: unknown): boolean {
  const status = statusOf(error);
  return status ? !retryStatuses.includes(status) : false;
}

async function loadCatalog(signal: AbortSignal): Promise<PracticeCatalog> {
  const list = await fetchPractice(signal);
  const server = shownServer('/practice');
  void writeCacheEntry(listKeys.practice, { ...withPracticeChanges(server, list), server });
  return list;
}

const storedCatalog = v.object({ ...practiceCatalog.entries, server: v.string() });

/** Another server's copy is of no use. The videos on this device stay, and can then be watched at least. */
async function readStoredCatalog(): Promise<PracticeCatalog | undefined> {
  const stored = v.safeParse(storedCatalog, await readCacheEntry(listKeys.practice));
  if (stored.success && isSameServer(stored.output.server, serviceServer('/practice'))) return stored.output;
  const items = (await listOfflineVideos()).map(({ id, title, at }) => ({ id, title, added: at, video: 'file' }));
  return items.length > 0 ? v.parse(practiceCatalog, { items }) : undefined;
}

/**
 * The practice catalogue. Until the server has answered, the stored copy stands in for it, unless the server has refused.
 */
export function usePracticeList(): PracticeListState {
  const serviceKey = useServiceKey();
  const load = useLoad(['practice', serviceKey], loadCatalog);
  const readOn = useReadingOn(load);
  const { data: stored } = useLoad(['stored', serviceKey], readStoredCatalog);
  const absent = isRefusal(load.error);
  const take = async (change: Promise<PracticeCatalog>) => {
    try {
      const answer = await change;
      if (answer.items.length + answer.feeds.length > 0) load.setData(answer);
      else readOn();
      return answer;
    } catch (error) {
      if (statusOf(error) === 0) readOn();
      throw error;
    }
  };
  return {
    list: usePracticeChanges(useServiceServer('/practice'), load.data ?? (absent ? undefined : stored)),
    take,
    absent,
    load,
  };
}
