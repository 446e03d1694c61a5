import { ApiError, errorText } from '~/core/model/apiError';
import type { MovePending } from '~/core/model/sessionRow';
import { isTimeout } from '~/core/net/timedFetch';
import { changeRow, type RowFields } from '~/core/sessions/rows/rowChanges';
import { refreshAfterChange } from '~/core/sessions/sessions';
import { type TextKey, translate } from '~/i18n/runtime';

/** The outcome of an action, with a user-facing message (empty if there is nothing to show). */
export interface ActionResult {
  ok: boolean;
  message: string;
  /** Every list shows what has changed, so there the message says nothing new. */
  showsInLists?: boolean;
  /** The thread moves later. */
  movePending?: MovePending;
}

interface Attempt<T> {
  session: string;
  /** The row's fields as the user wants them. They show at once, and go again if the server refuses. */
  show?: RowFields;
  send: () => Promise<T>;
  /** The row's fields as the server answered. */
  keep?: (answer: T) => RowFields;
  /** The success message, or a full result for a partial success. */
  say: (answer: T) => string | ActionResult;
  /** The failure text, with a {why} placeholder. */
  failed: TextKey;
}

/** Makes a change to a thread that the user asked for. Never rejects. */
export async function attempt<T>({ session, show = {}, send, keep, say, failed }: Attempt<T>): Promise<ActionResult> {
  const change = changeRow(session, show);
  let answer: T;
  try {
    answer = await send();
  } catch (error) {
    change.undo();
    // It may have been made. The lists tell.
    if (error instanceof ApiError && error.away !== undefined) refreshAfterChange();
    const message = isTimeout(error) ? translate('thread.maybeSent') : translate(failed, { why: errorText(error) });
    return { ok: false, message };
  }
  change.accept(keep?.(answer) ?? show);
  const said = say(answer);
  return typeof said === 'string' ? { ok: true, message: said } : said;
}
