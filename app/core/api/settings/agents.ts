import * as v from 'valibot';
import { serverRecord } from '~/core/api/serverRecord';
import { type CallOptions, get, type ServerOptions } from '~/core/net/call';
import { flags, list, maybe, maybeNumbers, number, record, text } from '~/lib/data/fields';

const agentSettings = serverRecord(
  '/settings/agent',
  v.object({
    /** The default agent for new chats, and the folders that override it. */
    effective: text,
    folders: record(v.string()),
  }),
  ['effective'],
);

export const fetchAgentSettings = agentSettings.fetch;
export const saveDefaultAgent = (agent: string, options: ServerOptions) =>
  agentSettings.change({ agent }, (now, told) => ({ ...now, effective: told.effective || agent }), options);

const usageWindow = v.object({
  /** "session", "weekly_all" or "weekly_scoped"; for the last, `label` names the model. */
  kind: v.string(),
  label: text,
  /** How much is used, which may pass 100. */
  percent: number,
  /** The server warns where it is not "normal". */
  severity: maybe(v.string()),
  resets_at: maybe(v.number()),
});
export type UsageWindow = v.InferOutput<typeof usageWindow>;

const credit = v.object({ ...flags('limit_reached'), ...maybeNumbers('left', 'decimal_places'), currency: text });
export type UsageCredit = v.InferOutput<typeof credit>;

/** How much of the agents' plan is used, and what credit there is beyond it. */
export const fetchUsage = (options?: CallOptions) =>
  get('/usage', v.object({ windows: list(usageWindow), extra: maybe(credit) }), options);
