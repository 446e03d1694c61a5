import * as v from 'valibot';
import { byServer } from '~/core/net/routing/byServer';
import { filledText, id, maybe, record, text } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';

const unfinishedWork = v.object({
  /** The fields that were changed in a form and not saved, by the form's name. */
  forms: record(v.record(v.string(), v.unknown())),
  /** The terminal of a command that was started, such as a coding agent's sign-in. */
  command: maybe(v.object({ pane: filledText, label: text })),
  /** A sign-in to a chat network. */
  bridgeLogin: maybe(v.object({ bridge: filledText, flow: id, login: filledText })),
});

/** What the user has begun in the settings of one server, and neither ended nor given up. */
export type Unfinished = v.InferOutput<typeof unfinishedWork>;

const nothing: Unfinished = { forms: {}, command: undefined, bridgeLogin: undefined };

/** Leaving or reloading a page loses none of it; signing out of the server does. */
const unfinished = byServer(storedStore('mivora.unfinished', record(unfinishedWork), {}), nothing);

export const readUnfinished = unfinished.get;
/** What was begun at a server, for components. */
export const useUnfinished = unfinished.useValue;
export const forgetUnfinished = unfinished.forget;

export const changeUnfinished = (server: string, change: Partial<Unfinished>) =>
  unfinished.set(server, (now) => ({ ...now, ...change }));

/** Keeps what was changed in a form. Without fields, the form is as it was saved. */
export function keepForm(server: string, form: string, fields: Record<string, unknown> = {}): void {
  const { [form]: _, ...others } = readUnfinished(server).forms;
  changeUnfinished(server, { forms: Object.keys(fields).length > 0 ? { ...others, [form]: fields } : others });
}
