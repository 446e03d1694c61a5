import * as v from 'valibot';
import { statusOf } from '~/core/model/apiError';
import { post } from '~/core/net/call';
import { given, type Id, id, validItems } from '~/lib/data/fields';
import { playerLimitMs } from './speech';

const path = '/speech/heard';

const options = (server: string) => ({ server, limitMs: playerLimitMs });

/** Whether the mark can be taken back. */
const undoable = v.object({ undo: given });

const markedCount = v.object({ marked: v.fallback(v.number(), 1) });

/** Marks all of a thread's replies as heard, and returns how many were unheard. Without a number, some may have been. */
export const markThreadHeard = (session: string) =>
  post(path, { session }, markedCount, { limitMs: playerLimitMs }).catch((error) => {
    // A server without speech has none.
    if (statusOf(error) === 404) return { marked: 0 };
    throw error;
  });

/** Counts what is being read now as heard. */
export const markHeardNow = (server: string) => post(path, { now: true }, undoable, options(server));
export const markHeardIds = (ids: Id[], server: string) => post(path, { ids }, undoable, options(server));
export const markEverythingHeard = (server: string) => post(path, { all: true }, undoable, options(server));

export const markSessionHeardWithUndo = (session: string, server: string) =>
  post(path, { session, with_undo: true }, undoable, options(server));

/** Marks replies as unheard again, and returns those that had been heard. */
export const markIdsUnheard = (ids: Id[], server: string) =>
  post(path, { ids, unheard: true }, v.object({ marked: v.fallback(validItems(id), ids) }), options(server));

/** Reports that replies were on screen long enough to be read. */
export const markIdsSeen = (ids: Id[], server: string) => post(path, { ids, seen: true }, undoable, options(server));

export const markThreadUnheard = (session: string, server: string) =>
  post(path, { session, unheard: true }, undoable, options(server));

/** Undoes the last undoable mark. */
export const undoHeard = (server: string) => post(path, { undo: true }, undoable, options(server));
