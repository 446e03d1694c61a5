import * as v from 'valibot';
import { apiRequest } from '~/core/net/request';
import { serverTest } from '~/core/net/routing/byServer';
import { threadHolders } from '~/core/net/routing/threadServers';
import { cacheDashboard, loadCachedDashboard } from '~/core/sessions/cachedLists';
import { noteFirstLook } from '~/core/sessions/seen/marks';
import { absorbRows } from '~/core/sessions/sessions';
import { createEvent } from '~/lib/store';
import { hasSeveralServers, learnServers, withSaved } from './across';
import { type Dashboard, dashboard } from './dashboardAnswer';
import { alertsOver } from './dashboardChanges';
import { firstOfEach, type Marked, markRows, oneOfEachThread } from './mergeRows';
import { mergedInOrder, neverAsked, type ServerPart, serverParts, toleratedFailures } from './serverParts';

type Lists = 'needs_you' | 'working' | 'replies' | 'recent' | 'alerts' | 'hosts' | 'digests' | 'signins';
type Entry<K extends Lists> = NonNullable<Dashboard[K]>[number];

const levels = ['needs', 'warn'];
const rankOf = (level: string) => (levels.includes(level) ? levels.indexOf(level) : levels.length);

const newestFirst = <Row extends { at?: number }>(rows: Row[]) =>
  rows.sort((one, two) => (two.at ?? 0) - (one.at ?? 0));
const lastChangedFirst = (one: { changed_at?: number }, two: { changed_at?: number }) =>
  (two.changed_at ?? 0) - (one.changed_at ?? 0);

/** Merges the dashboards of several servers, the current one's entries first. */
async function mergeDashboards(answered: ServerPart<Dashboard>[]): Promise<Dashboard> {
  const parts = await withSaved(answered, loadCachedDashboard);
  /** Every server's entries of a list; nothing when none has the list. */
  const all = <K extends Lists>(key: K): Entry<K>[] | undefined => {
    const lists = parts.filter(({ res }) => res?.[key]);
    if (!lists.length) return undefined;
    return lists.flatMap(({ server, res }) => markRows({ server, rows: (res?.[key] ?? []) as (Entry<K> & Marked)[] }));
  };
  const holderOf = threadHolders();
  /** Every server's entries of a list, one for each thread. */
  const threads = <K extends 'needs_you' | 'working' | 'replies' | 'recent'>(key: K): Entry<K>[] =>
    oneOfEachThread(all(key) ?? [], holderOf);

  // What only one server can say, such as where a chat can begin, is told by the current one, if that is there.
  const teller = parts.find(({ res, failures }) => res && failures <= toleratedFailures);
  const own = teller?.res ?? v.parse(dashboard, {});
  const merged = {
    ...own,
    places: teller ? markRows({ server: teller.server, rows: own.places }) : [],
    needs_you: threads('needs_you'),
    working: threads('working'),
    replies: all('replies') && newestFirst(threads('replies')),
    recent: newestFirst(threads('recent')),
    alerts: all('alerts')?.sort((one, two) => rankOf(one.level) - rankOf(two.level) || lastChangedFirst(one, two)),
    hosts: firstOfEach(all('hosts') ?? [], ({ name }) => name),
    digests: all('digests')?.sort(lastChangedFirst),
    signins: all('signins'),
  };
  const isElsewhere = ({ server }: Marked) => server !== undefined && server.base !== parts[0]?.server.base;
  // Another server may hold a thread whose old replies the current one still lists, but not one that is at work.
  const others = [...(merged.replies ?? []), ...merged.recent].filter(isElsewhere);
  learnServers([...merged.needs_you, ...merged.working, ...others], answered);
  return merged;
}

export interface DashboardRead {
  dashboard: Dashboard;
  /** When the part of one server was asked for, in ms; without a server, that of the only one. */
  askedAt: (server?: { base: string }) => number;
}

async function readDashboards(parts: ServerPart<Dashboard>[]): Promise<DashboardRead> {
  const [only] = parts;
  const askedOf = ({ base }: { base: string }) => parts.find(({ server }) => serverTest(base)(server.base))?.askedAt;
  const askedAt: DashboardRead['askedAt'] = (server) => (server ? askedOf(server) : only?.askedAt) ?? neverAsked;
  if (hasSeveralServers() || !only?.res) return { dashboard: await mergeDashboards(parts), askedAt };
  learnServers([...only.res.needs_you, ...only.res.working, ...only.res.recent], parts);
  return { dashboard: only.res, askedAt };
}

const reads = createEvent<DashboardRead>();

/** Calls the listener with what the home page shows, each time a server has told its part. */
export const onDashboard = reads.on;

/** What the home page shows, of every server in use. */
export const dashboards = serverParts(
  (server) =>
    alertsOver.read(server, async () =>
      v.parse(dashboard, await apiRequest('GET', '/dashboard', undefined, { server })),
    ),
  mergedInOrder(readDashboards, (read) => {
    noteFirstLook();
    cacheDashboard(read.dashboard);
    absorbRows(read.dashboard.recent, ({ server }) => read.askedAt(server));
    reads.emit(read);
  }),
);
