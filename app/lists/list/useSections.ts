import { useMemo, useState } from 'react';
import { seenVersion } from '~/core/notices/seen';
import type { StateMap } from '~/core/sessions/states/states';
import { useTranslate } from '~/i18n/runtime';
import { sameJson } from '~/lib/data/records';
import { liveReaders, useStore } from '~/lib/store';
import { type ArrangedList, arrangeList, decidingStates } from '~/lists/model/arrangeList';
import type { ListData } from './useListData';

const readers = liveReaders({ arrangeList }, seenVersion);

/** Keeps a value's identity for as long as its content stays the same. */
function useSteady<T>(value: T): T {
  const [kept, keep] = useState(value);
  if (sameJson(kept, value)) return kept;
  keep(value);
  return value;
}

/** A list's sections. A change of state leaves them as they are, unless it moves a row in or out. */
export function useSections({ rows, view, server }: ListData, query: string, states: StateMap): ArrangedList {
  const t = useTranslate();
  const { arrangeList } = useStore(readers);
  // Memoised by hand: the compiler would tie both to `states`, and sorting 2,000 rows takes several milliseconds.
  const mailRows = useMemo(() => rows.filter(({ mail_from }) => mail_from), [rows]);
  const deciding = useSteady(decidingStates(view, mailRows, states));
  return useMemo(
    () => arrangeList(rows, { ...view, server }, query, deciding, t),
    [arrangeList, rows, view, server, query, deciding, t],
  );
}
