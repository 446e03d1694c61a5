import type { SessionRow } from '~/core/model/sessionRow';
import type { MissingServer } from '~/core/sessions/reads/serverParts';
import { sameJson } from '~/lib/data/records';
import { type ArrangedList, type ArrangedView, arrangeList } from './arrangeList';
import { type ChatsShow, type ChatsView, clearedFilters } from './chatsView';

/** What a list doesn't show of what there is. */
export interface LeftOut {
  /** How many chats fit the words, but are kept out by filters, by another server's choice or with their account. */
  hidden: number;
  /** Conversations that have rested for a month have not been read. */
  older: boolean;
  /** Their conversations may be missing. */
  servers: MissingServer[];
}

export const leavesOut = ({ hidden, older, servers }: LeftOut) => hidden > 0 || older || servers.length > 0;

/** Nobody can say that there is nothing while a server may still answer, or when only what one has can show. */
export const mayHaveMore = (servers: MissingServer[], isEmpty: boolean) =>
  servers.some(({ isAwaited }) => isEmpty || isAwaited);

/** These are about single threads, whatever their age. */
const ofAnyAge: ChatsShow[] = ['quiet', 'remind', 'issues', 'changes', 'archived', 'viewed', 'drafts'];

/** Whether a view needs the conversations that the servers list only on demand. */
export const wantsOlder = ({ older, show }: Pick<ChatsView, 'older' | 'show'>) => older || ofAnyAge.includes(show);

const kindOf = { threads: 'agents', chats: 'all', messages: 'people' } as const;

/** The fields that let a list show everything it has. Its order stays, and so does how far back it reads. */
export const withoutFilters = ({ mode, older }: Pick<ArrangedView, 'mode' | 'older'>) => ({
  ...clearedFilters,
  ...(mode === 'messages' && { show: 'all' as const }),
  older,
  kind: kindOf[mode],
  spaces: [],
  server: null,
  project: null,
});

interface ListRows {
  allRows: SessionRow[];
  /** All rows but those of hidden accounts. */
  rows: SessionRow[];
}

/** How many more chats a list would find without anything that narrows it but the words. */
export function countHidden(
  list: ArrangedList,
  { allRows, rows }: ListRows,
  view: ArrangedView,
  query: string,
): number {
  const open = { ...view, ...withoutFilters(view) };
  if (allRows.length === rows.length && sameJson(open, view)) return 0;
  return Math.max(0, arrangeList(allRows, { ...open, people: false }, query, {}).found - list.found);
}
