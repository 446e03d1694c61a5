import { useEffect } from 'react';
import type { SessionRow } from '~/core/model/sessionRow';
import type { DocHit, MessageHit, SearchAnswer, ThreadHit } from '~/core/search/searchAnswer';
import { loadCachedTargets } from '~/core/sessions/cachedLists';
import { otherProject } from '~/core/sessions/projects';
import { harnessOf } from '~/core/sessions/rows/rowKinds';
import { rowStore } from '~/core/sessions/rows/rowStore';
import { chatRowTests } from '~/core/sessions/rows/rowTests';
import { sessionsOfAnyAge } from '~/core/sessions/sessions';
import { formatDate, formatLocale } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { groupBy, highestFirst } from '~/lib/data/lists';
import { useStore } from '~/lib/store';
import { showBuckets } from '~/sessions/chats/filterChats';
import type { SearchChoices, SearchFilter, SearchNarrow } from './searchChoices';

type SearchedRow = Pick<SessionRow, 'project' | 'harness' | 'archived' | 'live'>;

/** Tests a hit by its own flags, without the local overrides. */
function searchRowMatches(row: SearchedRow, { show, project, harness }: SearchFilter): boolean {
  if (project && (row.project || otherProject) !== project) return false;
  if (harness && harnessOf(row) !== harness) return false;
  if (show === 'archived') return row.archived === true;
  if (show === 'live') return !row.archived && row.live === true;
  if (show === 'closed') return !row.archived && !row.live;
  return show !== 'active' || !row.archived;
}

type HitThread = Pick<ThreadHit, 'session' | 'title' | 'project' | 'harness'> &
  Partial<Pick<ThreadHit, 'live' | 'archived'>>;

/** The shows that a hit's own flags decide. The others need its thread's row from the lists. */
const showsByFlags = ['all', 'active', 'live', 'closed', 'archived'];

function passes(thread: HitThread, filter: SearchFilter, known: SessionRow | undefined): boolean {
  const { session, title, live = known?.live, archived = known?.archived } = thread;
  if (!searchRowMatches({ ...thread, live, archived }, filter)) return false;
  if (showsByFlags.includes(filter.show)) return true;
  return showBuckets([known ?? { session, title }], filter.show, chatRowTests({})).main.length > 0;
}

/** What an answer shows under the sections and the list filter, and how many hits that filter hides. */
export function shownHits(
  answer: SearchAnswer,
  choices: SearchFilter & Pick<SearchNarrow, 'sections'>,
  knownRows: ReadonlyMap<string, SessionRow>,
) {
  const { sections } = choices;
  const keeps = (thread: HitThread) => passes(thread, choices, knownRows.get(thread.session));
  const allThreads = sections.includes('threads') ? answer.threads : [];
  const allMessages = sections.includes('messages') ? answer.messages : [];
  const threads = allThreads.filter(keeps);
  const messages = allMessages.filter(({ session, thread }) => keeps({ ...thread, session }));
  const docs = (sections.includes('docs') && answer.docs) || [];
  const memory = sections.includes('memory') && answer.memory?.available ? answer.memory : undefined;
  const hasMore = sections.includes('messages') && answer.next !== undefined;
  return {
    threads,
    messages,
    docs,
    memory,
    /** Further messages can be read. */
    hasMore,
    hidden: allThreads.length + allMessages.length - threads.length - messages.length,
    isEmpty: !hasMore && !threads.length && !messages.length && !docs.length && !memory?.items.length,
  };
}

export type ShownHits = ReturnType<typeof shownHits>;

/** One message can be hit in several of its steps. */
export const messageHitKey = ({ session, message, at, snippet, server }: MessageHit) =>
  [server?.base, session, message, at, snippet.text].join(' ');
export const docHitKey = ({ server, path }: DocHit) => `${server?.base} ${path}`;

/** Message hits by thread: the thread with the most hits first, then the one with the newest. */
export const groupHitsByThread = (hits: MessageHit[]) =>
  highestFirst(
    [...groupBy(hits, ({ session }) => session).values()],
    (group) => group.length,
    (group) => Math.max(...group.map(({ at }) => at)),
  );

/** The threads that an answer names, whether they or their messages matched. */
export const hitThreads = (answer: SearchAnswer | undefined) =>
  answer ? [...answer.threads, ...answer.messages.map(({ thread }) => thread)] : [];

/** Each project once, in alphabetical order, the one for threads without a project last. */
export function sortProjects(projects: (string | null | undefined)[]): string[] {
  const { compare } = new Intl.Collator(formatLocale());
  const isOther = (project: string) => Number(project === otherProject);
  return [...new Set(projects.map((project) => project || otherProject))].sort(
    (one, other) => isOther(one) - isOther(other) || compare(one, other),
  );
}

const dayMs = 86_400_000;

/** When a hit was written: the time of day for today, else the date. `at` is in seconds, `now` in ms. */
export function hitTime(at: number, now: number): string {
  const date = new Date(at * 1_000);
  const age = now - date.getTime();
  if (Number.isNaN(age)) return '';
  if (age < dayMs && date.getDate() === new Date(now).getDate()) {
    return formatDate(date, { hour: 'numeric', minute: '2-digit' });
  }
  return formatDate(date, { day: 'numeric', month: 'short', year: age < 300 * dayMs ? undefined : 'numeric' });
}

/** Why a server's part is missing from what was read of all. */
export const whyIncomplete = ({ missing }: Pick<SearchAnswer, 'missing'>) => missing?.find(({ error }) => error)?.error;

/** Loads the rows that a "show" choice tests the hits by, which may be of any age. */
export const useHitRows = ({ show }: SearchFilter) =>
  useLoad(show === 'all' ? null : 'rows', sessionsOfAnyAge, { lacks: whyIncomplete });

const inOrderOf = <T>(shown: T[], hits: T[], keyOf: (hit: T) => string): T[] => {
  const places = new Map(shown.map((hit, at) => [keyOf(hit), at]));
  return highestFirst(hits, (hit) => -(places.get(keyOf(hit)) ?? places.size));
};

/** Leaves the hits that show already in their places. What a slow server adds comes after them. */
export const keepPlaces = <A extends SearchAnswer>(shown: A, answer: A): A => ({
  ...answer,
  threads: inOrderOf(shown.threads, answer.threads, ({ session }) => session),
  messages: inOrderOf(shown.messages, answer.messages, messageHitKey),
  docs: answer.docs && inOrderOf(shown.docs ?? [], answer.docs, docHitKey),
});

/** The hits to show of an answer. */
export function useShownHits(answer: SearchAnswer | undefined, choices: SearchChoices) {
  const knownRows = useStore(rowStore);
  // It also has the names of the projects.
  useEffect(() => void loadCachedTargets(), []);
  return answer && shownHits(answer, choices, knownRows);
}
