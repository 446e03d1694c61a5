import {
  markEverythingHeard,
  markHeardIds,
  markHeardNow,
  markIdsUnheard,
  markSessionHeardWithUndo,
  undoHeard,
} from '~/core/api/speech/heard';
import { serverOf } from '~/core/net/routing/threadServers';
import { serversInUse } from '~/core/servers/pairings';
import { currentServerBase } from '~/core/servers/serverBase';
import { sessionTitle } from '~/core/sessions/rows/knownSessions';
import { type TextKey, translate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { afterVisible, failureMs } from '~/lib/dom/visibility';
import { createStore } from '~/lib/store';
import { dotted } from '~/lib/text';
import { noteAskedFor } from './playUnheard';
import { beginSpeechChange, replyServer, speech } from './speech';

const heardUndoMs = 6_000;

/** The newest mark that can be taken back. */
export interface HeardUndo {
  /** The servers that were marked; ids of spoken replies mean nothing on another. */
  servers: string[];
  /** The replies that were marked unheard; null after a heard mark. */
  unheardIds: Id[] | null;
  failed: boolean;
}

/** What the Undo toast shows; null while it is closed. */
export const heardUndo = createStore<HeardUndo | null>(null);

let cancelClosing: (() => void) | undefined;
/** The mark that is being taken back. */
let undoing: HeardUndo | undefined;

export const closeHeardUndo = () => heardUndo.set(null);

function show(mark: HeardUndo, ms: number): void {
  cancelClosing?.();
  cancelClosing = afterVisible(ms, closeHeardUndo);
  heardUndo.set(mark);
}

const offerUndo = (servers: HeardUndo['servers'], unheardIds: Id[] | null) =>
  show({ servers, unheardIds, failed: false }, heardUndoMs);

/** Takes the newest mark back. The outcome does not touch the toast of a mark made meanwhile. */
export async function undoLastMark(): Promise<void> {
  const mark = heardUndo.get();
  if (!mark || mark === undoing) return;
  undoing = mark;
  // The toast stays until it can tell the outcome.
  cancelClosing?.();
  const { servers, unheardIds } = mark;
  const requests = servers.map((server) => (unheardIds ? markHeardIds(unheardIds, server) : undoHeard(server)));
  const failed = await Promise.all(requests).then(
    () => false,
    () => true,
  );
  if (heardUndo.get() !== mark) return;
  if (failed) show({ ...mark, failed }, failureMs);
  else closeHeardUndo();
}

type Done = () => void;

/** The failure names the thread, if there is one. */
const beginMark = (label: TextKey, session = '') =>
  beginSpeechChange(dotted(translate(label), session && sessionTitle(session)));

async function finishMark(request: Promise<{ undo: boolean } | null>, server: string, done?: Done, session?: string) {
  const answer = await request.catch(beginMark('speech.markHeard', session));
  if (answer?.undo) offerUndo([server], null);
  done?.();
}

/** Marks the reply that is being read heard. */
export function markNowHeard(done?: Done): Promise<void> {
  const server = replyServer(speech.state.get());
  const request = speech.leaving.endReply(() => markHeardNow(server));
  return finishMark(request, server, done);
}

/** Marks replies of a server heard. */
export async function markHeard(ids: Id[], done: Done | undefined, server: string): Promise<void> {
  if (ids.length) await finishMark(markHeardIds(ids, server), server, done);
}

/** Marks all replies heard, on every server. */
export async function markAllHeard(done?: Done): Promise<void> {
  const servers = serversInUse().map(({ base }) => base);
  const fail = beginMark('speech.markHeard');
  const marked = await Promise.all(
    (servers.length ? servers : [currentServerBase()]).map(async (server) => {
      const answer = await markEverythingHeard(server).catch(fail);
      return answer?.undo ? [server] : [];
    }),
  );
  if (marked.flat().length) offerUndo(marked.flat(), null);
  done?.();
}

/** Marks all replies of a thread heard. */
export function markSessionHeard(session: string, done?: Done, server = serverOf(session)): Promise<void> {
  return finishMark(markSessionHeardWithUndo(session, server), server, done, session);
}

/** Marks replies of a thread unheard again. They stay so while the user still sees them. */
export async function markUnheard(ids: Id[], done: Done | undefined, server: string, session: string): Promise<void> {
  if (!ids.length) return;
  noteAskedFor(session);
  const answer = await markIdsUnheard(ids, server).catch(beginMark('thread.actionMarkUnheard', session));
  if (answer?.marked.length) offerUndo([server], answer.marked);
  done?.();
}
