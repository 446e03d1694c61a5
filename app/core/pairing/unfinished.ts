import * as v from 'valibot';
import { filledText, maybe, record, text } from '~/lib/data/fields';
import { storedStore, useStore } from '~/lib/store';
import { baseKeyOf } from './serverBase';

const unfinishedWork = v.object({
  /** The fields that were changed in a form and not saved, by the form's name. */
  forms: record(v.record(v.string(), v.unknown())),
  /** The terminal of a command that was started, such as a coding agent's sign-in. */
  command: maybe(v.object({ pane: filledText, label: text })),
  /** A sign-in to a chat network. */
  bridgeLogin: maybe(v.object({ bridge: filledText, flow: filledText, login: filledText })),
});

/** What the user has begun in the settings of one server, and neither ended nor given up. */
export type Unfinished = v.InferOutput<typeof unfinishedWork>;

const nothing: Unfinished = { forms: {}, command: undefined, bridgeLogin: undefined };

/** By the server's key. Leaving or reloading a page loses none of it; signing out of the server does. */
const unfinished = storedStore('mivora.unfinished', record(unfinishedWork), {});

export const readUnfinished = (at: string) => unfinished.get()[baseKeyOf(at)] ?? nothing;

/** What was begun at a server, for components. */
export const useUnfinished = (at: string) => useStore(unfinished, (all) => all[baseKeyOf(at)] ?? nothing);

export const changeUnfinished = (at: string, change: Partial<Unfinished>) =>
  unfinished.set((all) => ({ ...all, [baseKeyOf(at)]: { ...(all[baseKeyOf(at)] ?? nothing), ...change } }));

/** Keeps what was changed in a form. Without fields, the form is as it was saved. */
export function keepForm(at: string, form: string, fields: Record<string, unknown> = {}): void {
  const { [form]: _, ...others } = readUnfinished(at).forms;
  changeUnfinished(at, { forms: Object.keys(fields).length > 0 ? { ...others, [form]: fields } : others });
}

export const forgetUnfinished = (at: string) => unfinished.set(({ [baseKeyOf(at)]: _, ...others }) => others);

/** Follows a server that has moved. */
export function moveUnfinished(oldBase: string, newBase: string): void {
  const work = readUnfinished(oldBase);
  if (work === nothing) return;
  forgetUnfinished(oldBase);
  changeUnfinished(newBase, work);
}
