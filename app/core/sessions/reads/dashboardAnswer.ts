/*
 * Parses what a server tells for the home page into typed lists, and lays this device's own
 * changes over the threads in them. The row schemas share their thread fields and an optional
 * `server`, which tells entries apart once several dashboards are merged. Merging also parses an
 * empty object to get a blank dashboard, so each field of the schema has to cope with being
 * absent.
 */
import * as v from 'valibot';
import { digest } from '~/core/api/server/alerts';
import { readApproval } from '~/core/model/messageTypes';
import { rowFields, sessionRows } from '~/core/model/sessionRow';
import { withChanges } from '~/core/sessions/rows/rowStore';
import { flag, id, list, maybe, maybeNumbers, number, shownText, text, texts } from '~/lib/data/fields';

/** The server a record came from, where several are in use. */
const server = maybe(rowFields.server);
const thread = { session: v.string(), title: text, server };

/**
 * Without a readable approval the row still counts, with null: `needNow` then keeps it unless the
 * thread's last question was answered here.
 */
const need = v.object({
  ...thread,
  kind: text,
  approval: v.fallback(v.pipe(v.unknown(), v.transform(readApproval)), null),
});

const work = v.object({ ...thread, project: text, current: text, count: number, since: number });
const reply = v.object({ ...thread, project: text, at: number, text });

/**
 * An `id` is unique only within one server, so changes compare `server` as well. `changed_at`
 * tells one state of an alert from a later one: what was dealt with at 7 shows again at 8. Without
 * `acked_at` it is not acknowledged.
 */
const alert = v.object({
  id,
  level: text,
  ...texts('title', 'detail', 'fix', 'host'),
  ...maybeNumbers('changed_at', 'acked_at'),
  actions: list(v.object({ id, label: shownText })),
  server,
});

const service = maybe(v.object({ service: text, active: maybe(v.boolean()) }));

/**
 * `name` is the key by which merging keeps one entry for each host, as several servers may list
 * the same one.
 */
const host = v.object({
  name: v.string(),
  role: text,
  local: flag,
  online: maybe(v.boolean()),
  ...maybeNumbers('last_seen', 'sessions', 'sessions_mem_mb'),
  ...maybeNumbers('mem_used_mb', 'mem_total_mb', 'mem_available_mb', 'swap_total_mb', 'swap_free_mb', 'mem_stall_pct'),
  strained: flag,
  tight: flag,
  /** Closes idle sessions. */
  reaper: maybe(v.object({ ...maybeNumbers('last_run_at', 'closed_last_run'), mode: text })),
  shell: service,
  sessiond: service,
  server,
});

const signin = v.object({ id, client: shownText, host: shownText, code: text, server });

/** What a server gathers for the home page. Its times are in its own seconds. */
export const dashboard = v.object({
  at: number,
  needs_you: list(need),
  working: list(work),
  replies: maybe(list(reply)),
  recent: v.fallback(sessionRows, []),
  alerts: maybe(list(alert)),
  hosts: list(host),
  digests: maybe(list(digest)),
  signins: maybe(list(signin)),
  speech: v.fallback(
    v.object({
      now: v.fallback(v.object({ live: flag, ...texts('title', 'target') }), { live: false, title: '', target: '' }),
      queued: list(v.unknown()),
    }),
    { now: { live: false, title: '', target: '' }, queued: [] },
  ),
  places: list(v.object({ name: text, path: v.string(), mail: maybe(v.number()), server })),
  agents: list(v.object({ name: v.string(), present: flag })),
});

/**
 * Lists such as `needs_you` are always there, if perhaps empty, while `replies`, `alerts`,
 * `digests` and `signins` may be undefined when a server doesn't tell them. Merging keeps that
 * difference.
 */
export type Dashboard = v.InferOutput<typeof dashboard>;

/** A dashboard with what was changed on this device laid over its threads. What was put away here is gone. */
export function withChangedThreads(home: Dashboard): Dashboard {
  const isOpen = (row: { session: string; archived?: boolean; sealed?: boolean }) => !row.archived && !row.sealed;
  // The changes have to come before the filter: a thread archived here goes at once, though the
  // server still lists it as open.
  const open = <Row extends { session: string }>(rows: Row[]) => rows.map(withChanges).filter(isOpen);
  // The thread of a reply may have a later message, such as one that was just sent.
  const withOwnTime = (reply: DashboardReply) => ({ ...withChanges(reply), at: reply.at });
  // Alerts and the other lists pass through untouched, as `withDashboardChanges` handles what was
  // done about alerts and questions. Missing replies stay undefined.
  return {
    ...home,
    needs_you: open(home.needs_you),
    working: open(home.working),
    replies: home.replies?.map(withOwnTime).filter(isOpen),
    recent: open(home.recent),
  };
}

export type DashboardNeed = v.InferOutput<typeof need>;
export type DashboardWork = v.InferOutput<typeof work>;
export type DashboardReply = v.InferOutput<typeof reply>;
export type DashboardAlert = v.InferOutput<typeof alert>;
export type DashboardHost = v.InferOutput<typeof host>;
export type ShellSigninRequest = v.InferOutput<typeof signin>;
