import * as v from 'valibot';
import { isOnServer } from '~/core/api/conversations/refs';
import type { SessionRow } from '~/core/model/sessionRow';
import { isSameServer } from '~/core/net/routing/byServer';
import { currentServerBase } from '~/core/servers/serverBase';
import { loadCachedTargets } from '~/core/sessions/cachedLists';
import { projectLabel } from '~/core/sessions/projects';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { sessionsOfAnyAge } from '~/core/sessions/sessions';
import { formatLocale } from '~/i18n/runtime';
import { storedStore } from '~/lib/store';
import { searchTest } from '~/lib/text';

/** A conversation that can be mentioned, or chosen as a target. */
export interface PickEntry {
  session: string;
  title: string;
  /** What its project is called. */
  project?: string;
  /** Tells it from others of its name: its project, or the person's name. */
  detail?: string;
  live?: boolean;
  /** In seconds. */
  at?: number;
  /** A chat with people. */
  people: boolean;
}

const pickView = v.object({
  kind: v.fallback(v.picklist(['all', 'people', 'agents']), 'all'),
  show: v.fallback(v.picklist(['all', 'live', 'closed']), 'all'),
  sort: v.fallback(v.picklist(['recent', 'name', 'project']), 'recent'),
});

/** Which conversations a picker offers, and in what order. */
export type PickView = v.InferOutput<typeof pickView>;

const view = storedStore<PickView>('mivora.chat.pickView', pickView, { kind: 'all', show: 'all', sort: 'recent' });
export const readPickView = view.get;
export const writePickView = (next: PickView): void => view.set(next);

const liveFirst = (one: PickEntry, other: PickEntry) => Number(other.live === true) - Number(one.live === true);

export function pickEntryOf(row: SessionRow): PickEntry {
  const { session, live, at, contact } = row;
  const title = row.title || 'Untitled';
  const project = row.project && projectLabel(row.project);
  const detail = contact?.name && contact.name !== title ? contact.name : project;
  return { session, title, project, detail, live, at, people: isRoom(row) };
}

/**
 * The conversations that a message on a server can refer to, for each server knows only its own. Null stands for the current
 * one. With `older`, the servers are asked for those that have rested for a month, which fails if that one is away.
 */
export async function referableConversations(server: string | null, older = false): Promise<PickEntry[]> {
  const read = older ? await sessionsOfAnyAge() : undefined;
  const failed = read?.missing.find(({ base, error }) => error && isSameServer(base, server ?? currentServerBase()));
  if (failed) throw failed.error;
  const { sessions = [] } = read ?? (await loadCachedTargets()) ?? {};
  return sessions
    .filter(({ session }) => isOnServer(session, server))
    .map(pickEntryOf)
    .sort(liveFirst);
}

/** The first conversations that have every word of the query in what they are called. */
export function filterConversations(entries: PickEntry[], query: string, max = Number.POSITIVE_INFINITY): PickEntry[] {
  const isWanted = searchTest(query);
  return entries.filter(({ title, project, detail }) => isWanted(title, project, detail)).slice(0, max);
}

type Order = (one: PickEntry, other: PickEntry) => number;

/** The comparator for each sort order. */
function orders(): Record<PickView['sort'], Order> {
  const { compare } = new Intl.Collator(formatLocale());
  const name: Order = (one, other) => compare(one.title, other.title);
  return {
    name,
    project: (one, other) =>
      Number(!one.project) - Number(!other.project) ||
      compare(one.project ?? '', other.project ?? '') ||
      name(one, other),
    recent: (one, other) => (other.at ?? 0) - (one.at ?? 0),
  };
}

/** What a picker shows for its view and query. */
export function pickConversations(entries: PickEntry[], { kind, show, sort }: PickView, query: string) {
  const order = orders()[sort];
  const fitting = entries.filter(
    ({ people, live }) =>
      (kind === 'all' || people === (kind === 'people')) && (show === 'all' || live === (show === 'live')),
  );
  return filterConversations(
    fitting.sort((one, other) => liveFirst(one, other) || order(one, other)),
    query,
  );
}
