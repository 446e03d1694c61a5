import { useEffect } from 'react';
import { loadCachedTargets } from '~/core/cache/lists';
import type { SearchAnswer } from '~/core/sessions/reads/searchAnswer';
import { rowStore } from '~/core/sessions/rowStore';
import { refreshSessions } from '~/core/sessions/sessions';
import { useStore } from '~/lib/store';
import type { SearchChoices } from '~/lists/search/searchChoices';
import { shownHits } from './shownHits';

const listMaxAgeMs = 60_000;

/** The hits to show of an answer. A "show" choice needs the threads' rows, so it has the list fetched. */
export function useShownHits(answer: SearchAnswer | undefined, choices: SearchChoices) {
  const knownRows = useStore(rowStore);
  // It also has the names of the projects.
  useEffect(() => void loadCachedTargets(), []);
  const needsRows = choices.show !== 'all';
  useEffect(() => {
    // Without the list, the hits are tested on the rows that are known already.
    if (needsRows) refreshSessions(listMaxAgeMs).catch(() => {});
  }, [needsRows]);
  return answer && shownHits(answer, choices, knownRows);
}
