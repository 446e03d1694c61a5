import { patchCachedTarget } from '~/core/cache/lists';
import { errorText } from '~/core/net/apiError';
import { patchCachedSession } from '~/core/sessions/knownSessions';
import type { MovePending, SessionRow } from '~/core/sessions/sessionRow';
import { type TextKey, translate } from '~/i18n/runtime';

/** How an action went, in words to show; empty when there is nothing to say. */
export interface ActionResult {
  ok: boolean;
  message: string;
  /** The thread moves later. */
  movePending?: MovePending;
}

/** Writes new fields into all that this device knows of a session. */
export function patchSession(session: string, fields: Partial<SessionRow>): void {
  patchCachedTarget(session, fields);
  patchCachedSession(session, fields);
}

interface Attempt<T> {
  /** What is changed, such as "mute" and a session: only its newest change counts. */
  about: string;
  send: () => Promise<T>;
  /** Takes over what the server answered. */
  keep?: (answer: T) => void;
  /** Takes back what was shown before the server had answered. */
  undo?: () => void;
  /** What to tell; a whole result where the server did only a part. */
  say: (answer: T) => string | ActionResult;
  /** The text for a refusal, with its {why}. */
  failed: TextKey;
}

const newest = new Map<string, number>();
let attempts = 0;

/** Makes a change that the user asked for. Never rejects. */
export async function attempt<T>({ about, send, keep, undo, say, failed }: Attempt<T>): Promise<ActionResult> {
  attempts += 1;
  const turn = attempts;
  newest.set(about, turn);
  const isNewest = () => newest.get(about) === turn;
  let answer: T;
  try {
    answer = await send();
  } catch (error) {
    if (isNewest()) undo?.();
    return { ok: false, message: translate(failed, { why: errorText(error) }) };
  }
  if (isNewest()) keep?.(answer);
  const said = say(answer);
  return typeof said === 'string' ? { ok: true, message: said } : said;
}
