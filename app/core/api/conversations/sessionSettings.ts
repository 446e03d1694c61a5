import * as v from 'valibot';
import { type CallOptions, get, post, recordAfter, withQuery } from '~/core/net/call';
import { flag, flags, list, maybe, text, texts } from '~/lib/data/fields';

const path = '/session/settings';
const can = maybe(v.object(flags('model', 'plan')));

const model = v.object({ id: v.string(), ...texts('label', 'provider', 'note') });
/** Some servers list a thread's models by name only. */
const modelOrName = v.union([
  model,
  v.pipe(
    v.string(),
    v.transform((id) => ({ id, label: id })),
  ),
]);

const sessionSettings = v.object({
  /** Which settings can be changed; absent while the session doesn't know. */
  can,
  ...texts('session', 'agent', 'model'),
  models: list(modelOrName),
  plan: flag,
});

/** A session's model and plan mode. */
export type SessionSettings = v.InferOutput<typeof sessionSettings>;

export const fetchSessionSettings = (session: string, signal?: AbortSignal) =>
  get(withQuery(path, { session }), sessionSettings, signal);

/** Returns the new settings. */
export const saveSessionSettings = (session: string, change: { model: string } | { plan: boolean }) =>
  recordAfter(
    post(path, { session, ...change }, sessionSettings),
    ({ can }) => can,
    () => fetchSessionSettings(session).catch(() => undefined),
    (now) => ({ ...now, ...change }),
  );

const newSessionSettings = v.object({
  can,
  models: list(model),
  default: text,
});

/** The settings available for a new session of an agent. */
export type NewSessionSettings = v.InferOutput<typeof newSessionSettings>;

export function fetchNewSessionSettings(options?: CallOptions, agent = 'claude', profile = '') {
  const query = agent === 'claude' ? {} : { agent, profile: profile || undefined };
  return get(withQuery(path, query), newSessionSettings, options);
}
