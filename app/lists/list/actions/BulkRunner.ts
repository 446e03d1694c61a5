import { errorText } from '~/core/net/apiError';
import type { ActionResult } from '~/core/sessions/changes/attempt';

const mostAtOnce = 4;

/** Runs an action on every item, a few at a time, and never stops at a failure. The outcome is in item order. */
export async function BulkRunner<T>(items: T[], runOne: (item: T) => Promise<ActionResult>) {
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
  return { done: items.filter((_, at) => results[at]?.ok), failure: results.find(({ ok }) => !ok) };
}
