import * as v from 'valibot';
import { serverTest } from '~/core/net/routing/byServer';
import { threadHolders } from '~/core/net/routing/threadServers';
import { noteFirstLook } from '~/core/notices/marks';
import { hasSeveralServers, learnServers, readOfAll } from './across';
import { type Dashboard, dashboard } from './dashboardAnswer';
import { alertsOver } from './dashboardChanges';
import type { ServerResult } from './lastAnswers';
import { firstOfEach, type Marked, markRows, oneOfEachThread } from './mergeRows';

type Lists = 'needs_you' | 'working' | 'replies' | 'recent' | 'alerts' | 'hosts' | 'digests' | 'signins';
type Entry<K extends Lists> = NonNullable<Dashboard[K]>[number];

const levels = ['needs', 'warn'];
const rankOf = (level: string) => (levels.includes(level) ? levels.indexOf(level) : levels.length);

const newestFirst = <Row extends { at?: number }>(rows: Row[]) =>
  rows.sort((one, two) => (two.at ?? 0) - (one.at ?? 0));
const lastChangedFirst = (one: { changed_at?: number }, two: { changed_at?: number }) =>
  (two.changed_at ?? 0) - (one.changed_at ?? 0);

/** Merges the last dashboards of several servers, the current one's entries first. */
function mergeDashboards(results: ServerResult<Dashboard>[], own: Dashboard): Dashboard {
  /** Every server's entries of a list; nothing when none has the list. */
  const all = <K extends Lists>(key: K): Entry<K>[] | undefined => {
    const lists = results.filter(({ res }) => res?.[key]);
    if (!lists.length) return undefined;
    return lists.flatMap(({ server, res }) => markRows({ server, rows: (res?.[key] ?? []) as (Entry<K> & Marked)[] }));
  };
  const holderOf = threadHolders();
  /** The same, with one entry for each thread. */
  const threads = <K extends 'needs_you' | 'working' | 'replies' | 'recent'>(key: K): Entry<K>[] =>
    oneOfEachThread(all(key) ?? [], holderOf);

  const merged = {
    ...own,
    needs_you: threads('needs_you'),
    working: threads('working'),
    replies: all('replies') && newestFirst(threads('replies')),
    recent: newestFirst(threads('recent')),
    alerts: all('alerts')?.sort((one, two) => rankOf(one.level) - rankOf(two.level) || lastChangedFirst(one, two)),
    hosts: firstOfEach(all('hosts') ?? [], ({ name }) => name),
    digests: all('digests')?.sort(lastChangedFirst),
    signins: all('signins'),
  };
  const isElsewhere = ({ server }: Marked) => server !== undefined && server.base !== results[0]?.server?.base;
  // Another server may hold a thread whose old replies the current one still lists, but not one that is at work.
  const others = [...(merged.replies ?? []), ...merged.recent].filter(isElsewhere);
  learnServers([...merged.needs_you, ...merged.working, ...others], results);
  return merged;
}

const readDashboards = readOfAll('/dashboard', dashboard, undefined, alertsOver.read);
/** After a single lost answer, a server still counts as there. */
const toleratedFailures = 1;

export interface DashboardRead {
  dashboard: Dashboard;
  /** When the part of one server was asked for, in ms; without a server, that of the only one. */
  askedAt: (server?: { base: string }) => number;
  /** The servers that go on failing to say what is new there. */
  missing: readonly { name: string; base: string; error: Error }[];
}

/** What the home page shows, of every server in use. */
export async function fetchDashboard(signal?: AbortSignal): Promise<DashboardRead> {
  const results = await readDashboards(signal);
  noteFirstLook();
  // What only one server can say, such as where a chat can begin, is told by the current one, if that is there.
  const teller = results.find(({ res, failures }) => res && failures <= toleratedFailures);
  const own = teller?.res ?? v.parse(dashboard, {});
  if (!hasSeveralServers()) learnServers([...own.needs_you, ...own.working, ...own.recent], results);
  const resultOf = (server?: { base: string }) =>
    !hasSeveralServers() ? results[0] : results.find((result) => serverTest(server?.base)(result.server?.base));
  return {
    dashboard: hasSeveralServers()
      ? mergeDashboards(results, { ...own, places: markRows({ server: teller?.server, rows: own.places }) })
      : own,
    askedAt: (server) => resultOf(server)?.askedAt ?? Number.NEGATIVE_INFINITY,
    missing: results.flatMap(({ server, error, failures }) =>
      server && error && failures > toleratedFailures ? { ...server, error } : [],
    ),
  };
}
