import { useEffect, useEffectEvent } from 'react';
import * as v from 'valibot';
import { fetchPractice, type PracticeCatalog, practiceCatalog } from '~/core/api/media/practice';
import { listKeys, readCacheEntry, writeCacheEntry } from '~/core/cache/db';
import { isAbort, statusOf } from '~/core/net/apiError';
import { retryStatuses } from '~/core/net/request';
import { useLoad } from '~/lib/async/useLoad';
import { afterVisible } from '~/lib/dom/visibility';

const retryMs = 10_000;

export interface PracticeListState {
  /** Undefined while it loads, and when there is none. */
  list: PracticeCatalog | undefined;
  setList: (next: PracticeCatalog | ((list: PracticeCatalog) => PracticeCatalog)) => void;
  /** The server has no catalogue. */
  absent: boolean;
}

/** Whether the server itself refused. A lost answer says nothing about what it has. */
function isRefusal(error: unknown): boolean {
  const status = statusOf(error);
  return status ? !retryStatuses.includes(status) : false;
}

/** The stored copy stands in only for a server that gave no answer, not for one that refused. */
async function loadCatalog(signal: AbortSignal): Promise<PracticeCatalog> {
  try {
    const list = await fetchPractice(signal);
    void writeCacheEntry(listKeys.practice, list);
    return list;
  } catch (error) {
    if (isAbort(error, signal) || isRefusal(error)) throw error;
    const stored = v.safeParse(practiceCatalog, await readCacheEntry(listKeys.practice));
    if (stored.success) return stored.output;
    throw error;
  }
}

/** Loads the practice catalogue once, and tries again while there is neither an answer nor a stored copy. */
export function usePracticeList(): PracticeListState {
  const { data, error, setData, reload } = useLoad('practice', loadCatalog);
  const absent = isRefusal(error);
  const retry = useEffectEvent(reload);
  useEffect(() => (error && !isRefusal(error) ? afterVisible(retryMs, () => retry()) : undefined), [error]);
  return { list: data, setList: setData, absent };
}
