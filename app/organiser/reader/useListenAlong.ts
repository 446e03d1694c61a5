import { useState } from 'react';
import { listenDoc, listenOrgFile, type OrgListenState } from '~/core/api/organiser/org';
import { errorText } from '~/core/model/apiError';
import { usePageServer } from '~/core/net/pageServer';
import { isSameServer } from '~/core/net/routing/byServer';
import { useOrgListen } from '~/speech/listen/useOrgListen';

/** A document, or a heading of a note (`at` is its line, 0 for the whole file). */
export type ListenTarget = { doc: string } | { path: string; at: number };

/** Whether the player is busy with this document or heading. */
function isListeningTo(st: OrgListenState | null, target: ListenTarget): boolean {
  if (!st || st.state === 'idle') return false;
  if ('doc' in target) return st.doc === target.doc;
  return !st.doc && st.path === target.path && (st.at ?? 0) === target.at;
}

/** The answer need not repeat what was asked for, so that is filled in. */
async function startReading(target: ListenTarget, line: number | undefined, server: string): Promise<OrgListenState> {
  if ('doc' in target) {
    const st = await listenDoc(target.doc, line, server);
    return { ...st, doc: st.doc || target.doc };
  }
  const st = await listenOrgFile(target.path, target.at, line, server);
  return { ...st, path: st.path || target.path, at: st.at ?? target.at };
}

/** The last press that was to start a reading. A text that loads slowly must not take the place of one chosen later. */
let lastPress: object | undefined;

/**
 * Loads the text again, which others may have changed or moved, and then has it read aloud with `read`: from a line of it, or
 * from its top. `from` is a line of the text on screen.
 */
export type BeginReading = (
  read: (target: ListenTarget, line?: number) => Promise<void>,
  from?: number,
) => Promise<void>;

/** Lets a page have its document read aloud by its own server, and tells it which line is being read. */
export function useListenAlong(target: ListenTarget, begin: BeginReading) {
  const { st, server, set, kick, control } = useOrgListen();
  const page = usePageServer();
  const key = JSON.stringify(target);
  const [failure, setFailure] = useState<{ key: string; text: string } | null>(null);
  if (failure && failure.key !== key) setFailure(null);

  /** Resolves to whether the reading has begun. */
  const start = async (from?: number): Promise<boolean> => {
    setFailure(null);
    const press = {};
    lastPress = press;
    try {
      await begin(async (place, line) => {
        if (lastPress === press) set(await startReading(place, line, page), page);
      }, from);
      return lastPress === press;
    } catch (reason) {
      setFailure({ key, text: errorText(reason) });
      kick();
      return false;
    }
  };

  const listening = server && isSameServer(server, page) && isListeningTo(st, target) ? st : null;
  const hasLine = listening?.state === 'playing' || listening?.state === 'paused';
  return {
    listening,
    line: hasLine ? (listening.line ?? null) : null,
    /** Why the reading could not start. A failed command shows on the listen bar. */
    error: failure?.text ?? null,
    start,
    control,
  };
}
