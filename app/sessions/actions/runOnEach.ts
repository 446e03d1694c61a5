import { errorText } from '~/core/net/apiError';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { translate } from '~/i18n/runtime';
import { settleFew } from '~/lib/async/settleFew';
import { actionName, type ThreadAction } from '~/sessions/menu/threadActions';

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
  const outcomes = await settleFew(items, runOne);
  const results = outcomes.map((outcome) =>
    outcome.status === 'fulfilled' ? outcome.value : { ok: false, message: errorText(outcome.reason) },
  );
  const done = items.filter((_, at) => results[at]?.ok);
  const failure = results.find(({ ok }) => !ok);
  if (!failure || items.length === 1) return { ok: true, message: '', ...(failure ?? results[0]), done };
  const counts = { action: actionName(action), done: done.length, count: items.length };
  return { ok: false, message: translate('threads.bulkPartial', { ...counts, why: failure.message }), done };
}
