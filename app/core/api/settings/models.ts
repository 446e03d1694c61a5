import * as v from 'valibot';
import { serverRecord } from '~/core/api/serverRecord';
import { type CallOptions, get, type ServerOptions, withQuery } from '~/core/net/call';
import { flag, flags, list, maybe, maybeNumbers, number, text, texts, validItems } from '~/lib/data/fields';

const usage = v.object({
  calls: number,
  failures: number,
  ...maybeNumbers('avg_ms', 'tokens_in', 'tokens_out', 'images', 'cost_est'),
});
export type ModelUsageCounts = v.InferOutput<typeof usage>;

const suggestion = v.object({ model: v.string(), ...texts('provider', 'provider_name', 'cost'), personal: flag });

const role = v.object({
  key: v.string(),
  ...texts('label', 'needs', 'model', 'blocked', 'source', 'default', 'fallback', 'service', 'note'),
  /** Why the feature could not be inspected; most other fields are then absent. */
  error: text,
  where: v.fallback(v.object(texts('label', 'host')), { label: '', host: '' }),
  /** `chosen`: the user has chosen the model, and can go back to the default. */
  ...flags('personal', 'chosen', 'choosable'),
  on: maybe(v.boolean()),
  usage: maybe(v.object({ today: maybe(usage), d7: maybe(usage), d30: maybe(usage) })),
  last: maybe(v.object({ ok: flag, at: number })),
  ...v.entriesFromList(['then', 'extras', 'settings'], list(v.string())),
  /** Absent if the feature could not be inspected. */
  suggestions: maybe(validItems(suggestion)),
});

/** A feature of the server that uses a model. */
export type ModelRole = v.InferOutput<typeof role>;

const modelSettings = v.object({ roles: list(role), left_out: list(v.object({ key: v.string(), why: text })) });
export type ModelSettings = v.InferOutput<typeof modelSettings>;

const record = serverRecord('/settings/models', modelSettings, ['roles']);

/** Which model does what. A 403 with the code "guest" means that a guest may not see it. */
export const fetchModelSettings = record.fetch;

/** Null goes back to the default. A 403 with the code "not_admin" means that only an administrator may choose. */
export const setModel = (key: string, model: string | null, options: ServerOptions) =>
  record.change(
    { key, model },
    (now, { roles }) => {
      const change = (role: ModelRole) =>
        roles?.find((one) => one.key === key) ?? {
          ...role,
          model: model ?? (role.default || role.model),
          chosen: model !== null,
        };
      return { ...now, roles: now.roles.map((role) => (role.key === key ? change(role) : role)) };
    },
    options,
  );

const usageDay = v.object({ date: v.string(), calls: number, failures: number });
export type ModelUsageDay = v.InferOutput<typeof usageDay>;

const usageSeries = v.object({
  series: list(usageDay),
  /** Why the cost is only an estimate. */
  estimate: text,
});

export const fetchModelUsage = (key: string, days = 30, options?: CallOptions) =>
  get(withQuery('/settings/models/usage', { key, days }), usageSeries, options);
