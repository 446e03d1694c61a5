import * as v from 'valibot';
import { post, toServer } from '~/core/api/call';
import { given, type Id, id, list, number } from '~/lib/data/fields';

const path = '/speech/heard';

/** Whether the mark can be taken back. */
const undoable = v.object({ undo: given });

/** Counts every reply of a thread as heard; answers how many were not. */
export const markThreadHeard = (session: string) => post(path, { session }, v.object({ marked: number }));

/** Counts what is being read now as heard. */
export const markHeardNow = () => post(path, { now: true }, undoable);
export const markHeardIds = (ids: Id[]) => post(path, { ids }, undoable);
export const markEverythingHeard = () => post(path, { all: true }, undoable);

export const markSessionHeardWithUndo = (session: string, server?: string | null) =>
  post(path, { session, with_undo: true }, undoable, toServer(server));

/** Makes replies unheard again; answers those that were heard. */
export const markIdsUnheard = (ids: Id[]) => post(path, { ids, unheard: true }, v.object({ marked: list(id) }));

/** Tells that replies were on the screen long enough to be read. */
export const markIdsSeen = (ids: Id[], server?: string | null) =>
  post(path, { ids, seen: true }, undoable, toServer(server));

export const markThreadUnheard = (session: string, server?: string | null) =>
  post(path, { session, unheard: true }, undoable, toServer(server));

/** Takes the last mark back that could be undone. */
export const undoHeard = (server?: string | null) => post(path, { undo: true }, undoable, toServer(server));
