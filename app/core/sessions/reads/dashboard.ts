import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { readOfAll, type ServerResult } from './across';
import { type Dashboard, dashboard } from './dashboardAnswer';
import { firstOfEach, type Marked, markRows } from './mergeRows';

type Lists = 'needs_you' | 'working' | 'replies' | 'recent' | 'alerts' | 'hosts' | 'digests' | 'signins';
type Entry<K extends Lists> = NonNullable<Dashboard[K]>[number];

const levels = ['needs', 'warn'];
const rankOf = (level: string) => (levels.includes(level) ? levels.indexOf(level) : levels.length);

const newestFirst = <Row extends { at?: number }>(rows: Row[]) =>
  rows.sort((one, two) => (two.at ?? 0) - (one.at ?? 0));
const lastChangedFirst = (one: { changed_at?: number }, two: { changed_at?: number }) =>
  (two.changed_at ?? 0) - (one.changed_at ?? 0);

/** Merges the dashboards of several servers, the current one's entries first. */
function mergeDashboards(results: Omit<ServerResult<Dashboard>, 'failures'>[], own: Dashboard): Dashboard {
  /** Every server's entries of a list; nothing when none has the list. */
  const all = <K extends Lists>(key: K): Entry<K>[] | undefined => {
    const lists = results.filter(({ res }) => res?.[key]);
    if (!lists.length) return undefined;
    return lists.flatMap(({ server, res }) => markRows({ server, rows: (res?.[key] ?? []) as (Entry<K> & Marked)[] }));
  };
  /** The same, with one entry for each thread. */
  const threads = <K extends 'needs_you' | 'working' | 'replies' | 'recent'>(key: K): Entry<K>[] =>
    firstOfEach(all(key) ?? [], ({ session }) => session);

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
  const elsewhere = new Set(results.filter(({ server }) => !server.current).map(({ server }) => server.base));
  const listed = [...merged.needs_you, ...merged.working, ...(merged.replies ?? []), ...merged.recent];
  for (const { session, server } of listed) {
    if (server && elsewhere.has(server.base)) rememberThreadServer(session, server.base);
  }
  return merged;
}

const readDashboards = readOfAll('/dashboard', dashboard);
/** After a single lost answer, what another server asks of the user stays on screen. */
const toleratedFailures = 1;

/** What the home page shows, of every server in use. */
export async function fetchDashboard(signal?: AbortSignal): Promise<Dashboard> {
  const { answer, others, current } = await readDashboards(signal);
  if (!others.length) return answer;
  const reachable = others.filter(({ failures }) => failures <= toleratedFailures);
  return mergeDashboards([...(current ? [{ server: current, res: answer }] : []), ...reachable], answer);
}
