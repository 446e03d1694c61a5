import * as v from 'valibot';
import { fetchPractice, type PracticeCatalog, practiceCatalog } from '~/core/api/media/practice';
import { listKeys, readCacheEntry, writeCacheEntry } from '~/core/cache/db';
import { isAbort, statusOf } from '~/core/net/apiError';
import { useLoad } from '~/lib/async/useLoad';

export interface PracticeListState {
  /** Undefined while it loads, and when there is none. */
  list: PracticeCatalog | undefined;
  setList: (next: PracticeCatalog | ((list: PracticeCatalog) => PracticeCatalog)) => void;
  /** The server has no catalogue, or can't be reached while no copy is stored. */
  absent: boolean;
}

/** The stored copy stands in only for a server that gave no answer, not for one that refused. */
async function loadCatalog(signal: AbortSignal): Promise<PracticeCatalog> {
  try {
    const list = await fetchPractice(signal);
    void writeCacheEntry(listKeys.practice, list);
    return list;
  } catch (error) {
    if (isAbort(error, signal) || statusOf(error)) throw error;
    return v.parse(practiceCatalog, await readCacheEntry(listKeys.practice));
  }
}

/** Loads the practice catalogue once. */
export function usePracticeList(): PracticeListState {
  const { data, error, setData } = useLoad('practice', loadCatalog);
  return { list: data, setList: setData, absent: error !== undefined };
}
