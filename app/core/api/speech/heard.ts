import * as v from 'valibot';
import { post, toServer } from '~/core/api/call';
import { given, type Id, id, list, number } from '~/lib/data/fields';

const path = '/speech/heard';

/** Whether the mark can be taken back. */
const undoable = v.object({ undo: given });

/** Marks all of a thread's replies as heard, and returns how many were unheard. */
export const markThreadHeard = (session: string) => post(path, { session }, v.object({ marked: number }));

/** Counts what is being read now as heard. */
export const markHeardNow = (server?: string | null) => post(path, { now: true }, undoable, toServer(server));
export const markHeardIds = (ids: Id[], server?: string | null) => post(path, { ids }, undoable, toServer(server));
export const markEverythingHeard = () => post(path, { all: true }, undoable);

export const markSessionHeardWithUndo = (session: string, server?: string | null) =>
  post(path, { session, with_undo: true }, undoable, toServer(server));

/** Marks replies as unheard again, and returns those that had been heard. */
export const markIdsUnheard = (ids: Id[], server?: string | null) =>
  post(path, { ids, unheard: true }, v.object({ marked: list(id) }), toServer(server));

/** Reports that replies were on screen long enough to be read. */
export const markIdsSeen = (ids: Id[], server?: string | null) =>
  post(path, { ids, seen: true }, undoable, toServer(server));

export const markThreadUnheard = (session: string, server?: string | null) =>
  post(path, { session, unheard: true }, undoable, toServer(server));

/** Undoes the last undoable mark. */
export const undoHeard = (server?: string | null) => post(path, { undo: true }, undoable, toServer(server));
