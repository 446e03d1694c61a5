import * as v from 'valibot';
import { type CallOptions, get, post, rawAnswer } from '~/core/api/call';
import { list, number, text, texts } from '~/lib/data/fields';

/** Which server provides which service, as the home server has chosen. */
export const fetchServiceSettings = (signal?: AbortSignal) => get('/settings/services', rawAnswer, signal);

/** Null leaves the service with the home server itself. */
export const setServiceServer = (service: string, server: { base: string; server_id: string; name: string } | null) =>
  post('/settings/services', { service, server });

const setupRow = v.object({
  name: v.string(),
  /** "ok", "missing", "unknown" where the test failed, "absent" where the machine cannot have it. */
  state: text,
  ...texts('kind', 'what', 'detail'),
});
export type SetupRow = v.InferOutput<typeof setupRow>;

/** What the server's machine needs. */
export const fetchSetup = (options?: CallOptions) => get('/setup', v.object({ rows: list(setupRow) }), options);

/** Sets up one thing, or all that is missing, in a terminal of the server that can be watched. */
export const runSetup = (name?: string, options?: CallOptions) =>
  post('/setup/run', { name }, v.object({ pane: text }), options);

const backup = v.object({ id: v.string(), device_name: text, created: number, size: number });
export type LocalBackup = v.InferOutput<typeof backup>;

/** The copies that the server keeps of the chats on the user's phones. */
export const fetchLocalBackups = (signal?: AbortSignal) =>
  get('/local/backups', v.object({ backups: list(backup) }), signal);
