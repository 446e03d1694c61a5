import { mergeSessionRows } from '~/core/sessions/reads/mergeRows';
import { compareTenths, type Figure } from '../figures';
import { benchSessions } from './sessions';

/** What three servers list; one conversation in ten has gone on at the next server. */
function listsOf(count: number) {
  const servers = ['desk', 'attic', 'rack'];
  return servers.map((name, at) => {
    const moved = benchSessions(count, servers[at - 1]).filter(({ live }) => live);
    const rows = benchSessions(count, name).map((row) => (row.live ? { ...row, frozen: { host: 'next' } } : row));
    return { server: { base: `https://${name}.test`, name, current: at === 0 }, rows: [...rows, ...moved] };
  });
}

function merge(lists: ReturnType<typeof listsOf>, count: number): void {
  if (mergeSessionRows(lists, () => undefined).length !== 3 * count) throw new Error('The merged list is not whole.');
}

/** One list of three servers with 2,000 conversations each, against ten times a tenth of them. */
export async function coreMerge(): Promise<Figure[]> {
  const many = listsOf(2_000);
  // Ten different tenths, since one alone would stay in the processor's own memory.
  const tenths = Array.from({ length: 10 }, () => listsOf(200));
  const mergeTenth = () => {
    const [lists = many] = tenths.splice(0, 1);
    tenths.push(lists);
    merge(lists, 200);
  };
  const mergeAll = () => merge(many, 2_000);
  return [await compareTenths('core.merge', { run: mergeAll, calls: 5 }, { run: mergeTenth, calls: 50 })];
}
