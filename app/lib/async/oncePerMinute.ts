import { toError } from './toError';
import { whenWorthRetry } from './worthRetry';

const spacingMs = 60_000;

/**
 * Throttles a request to once a minute per server. Concurrent callers share the pending one; `force` skips only the
 * throttle. A failed one is repeated sooner if that is worth it, and no caller hears of the failure.
 */
export function oncePerMinute(ask: (base: string) => Promise<void>): (base: string, force?: boolean) => Promise<void> {
  const asked = new Map<string, number>();
  const running = new Map<string, Promise<void>>();
  async function run(base: string, force = false): Promise<void> {
    if (!base) return;
    const recent = Date.now() - (asked.get(base) ?? Number.NEGATIVE_INFINITY) < spacingMs;
    if (!running.has(base) && (force || !recent)) {
      asked.set(base, Date.now());
      const again = (error: unknown) => void whenWorthRetry(toError(error), () => void run(base, true));
      running.set(
        base,
        ask(base)
          .catch(again)
          .finally(() => running.delete(base)),
      );
    }
    await running.get(base);
  }
  return run;
}
