import { errorText } from '~/core/net/apiError';
import type { MovePending } from '~/core/sessions/sessionRow';
import { type TextKey, translate } from '~/i18n/runtime';

/** The outcome of an action, with a user-facing message (empty if there is nothing to show). */
export interface ActionResult {
  ok: boolean;
  message: string;
  /** The thread moves later. */
  movePending?: MovePending;
}

interface Attempt<T> {
  /** Identifies what is changed, such as "mute" plus a session. Only the newest change per key counts. */
  about: string;
  send: () => Promise<T>;
  /** Applies the server's response. */
  keep?: (answer: T) => void;
  /** Rolls back the optimistic update. */
  undo?: () => void;
  /** The success message, or a full result for a partial success. */
  say: (answer: T) => string | ActionResult;
  /** The failure text, with a {why} placeholder. */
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

/** A plain request as an action's result: the given message, or the error's own text. */
export const resultOf = (request: Promise<unknown>, message: string): Promise<ActionResult> =>
  request.then(
    () => ({ ok: true, message }),
    (error) => ({ ok: false, message: errorText(error) }),
  );
