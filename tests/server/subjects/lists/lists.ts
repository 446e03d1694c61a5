/*
 * Answers `/targets` with the rows of the threads and the fields for grouping them. The samples
 * fill this in a fixed order: add the threads, file them by project, then add further fields.
 * Filing looks at the threads listed at that moment and replaces `fields` as a whole, so threads
 * added later stay unfiled and fields set earlier are lost.
 */
import { nowSeconds } from '~/lib/time';
import type { Json } from '../../http/answers';
import { get } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { pastRooms } from '../../samples/threads/pastRooms';
import { boathouseProjects, deskProjects, pastThreads } from '../../samples/threads/pastThreads';
import { days } from '../../samples/threads/script';
import { defineSubject } from '../../subject';

const emptyState = () => ({
  /** More fields of GET `/targets`: spaces, places, project groups … */
  fields: {} as Json,
  /** Older threads are listed only with `history=all`. */
  historySeconds: Number.POSITIVE_INFINITY,
});

/** Files every thread under its project's space, and offers those spaces and folders. */
function fileByProject(state: ReturnType<typeof emptyState>, server: StandIn): void {
  const projects = new Set<string>();
  for (const { row } of server.listedThreads) {
    // A thread without a project keeps the spaces that it has.
    if (!row.project) continue;
    projects.add(String(row.project));
    // This id must have the same form as the ids of the project spaces below, or the row would
    // point to a space that isn't offered.
    row.spaces = [`project:${row.project}`];
  }
  state.historySeconds = 30 * days;
  state.fields = {
    places: [...projects].map((name) => ({ name, path: `/home/ada/${name}` })),
    spaces: [
      { id: 'inbox', kind: 'inbox', name: 'Inbox' },
      { id: 'people', kind: 'people', name: 'People' },
      ...['family', 'clubs'].map((name) => ({ id: `group:${name}`, kind: 'group', name })),
      ...[...projects].map((name) => ({ id: `project:${name}`, kind: 'project', name })),
    ],
  };
}

/** What the lists are filtered and grouped by, and enough rows to need it. */
export const lists = defineSubject({
  state: emptyState,
  routes: (state, server) => [
    get(
      '/targets',
      ({ query }) => {
        // Before the filing sets 30 days, the limit is infinite, so `since` is minus infinity and
        // rows of any age pass. A live row is listed however old it is.
        const since = query.get('history') === 'all' ? 0 : nowSeconds() - state.historySeconds;
        const sessions = server.listedThreads.map(({ row }) => row).filter(({ live, at }) => live || at >= since);
        return { sessions, ...state.fields };
      },
      { addsFields: true },
    ),
  ],
  samples(state, server) {
    server.add(...pastThreads(deskProjects, 'past'), ...pastRooms(70, 'room'));
    // Has to come before the assignment below, which adds to the new `fields` object made here.
    fileByProject(state, server);
    Object.assign(state.fields, {
      project_mail: { ledger: 2 },
      project_groups: { harbour: { group: 'Harbour', name: 'site' }, 'harbour-app': { group: 'Harbour', name: 'app' } },
      project_checkouts: { 'harbour-tides-v2': { of: 'harbour', how: 'worktree', branch: 'tides-v2' } },
    });
  },
  secondSamples(state, server) {
    server.add(...pastThreads(boathouseProjects, 'boathouse-past'), ...pastRooms(2, 'boathouse-room'));
    fileByProject(state, server);
  },
});
