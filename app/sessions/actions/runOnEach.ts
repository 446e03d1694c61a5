import { errorText } from '~/core/net/apiError';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { actionName, type ThreadAction } from '~/core/sessions/menu/threadActions';
import { translate } from '~/i18n/runtime';

const mostAtOnce = 4;

/** The outcome for all items together. */
export interface BulkResult<T> extends ActionResult {
  /** Those for which it worked. */
  done: T[];
}

/** Runs an action on every item, a few at a time, and never stops at a failure. */
export async function runOnEach<T>(
  action: ThreadAction,
  items: T[],
  runOne: (item: T) => Promise<ActionResult>,
): Promise<BulkResult<T>> {
  const results: ActionResult[] = [];
  const waiting = items.entries();
  async function work() {
    for (const [at, item] of waiting) {
      try {
        results[at] = await runOne(item);
      } catch (error) {
        results[at] = { ok: false, message: errorText(error) };
      }
    }
  }
  await Promise.all(Array.from({ length: mostAtOnce }, work));
  const done = items.filter((_, at) => results[at]?.ok);
  const failure = results.find(({ ok }) => !ok);
  if (!failure || items.length === 1) return { ok: true, message: '', ...(failure ?? results[0]), done };
  const counts = { action: actionName(action), done: done.length, count: items.length };
  return { ok: false, message: translate('threads.bulkPartial', { ...counts, why: failure.message }), done };
}
