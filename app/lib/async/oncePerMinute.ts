const spacingMs = 60_000;

/**
 * Throttles a request to once a minute per server. Concurrent callers share the pending one; `force` skips only the
 * throttle.
 */
export function oncePerMinute(ask: (base: string) => Promise<void>): (base: string, force?: boolean) => Promise<void> {
  const asked = new Map<string, number>();
  const running = new Map<string, Promise<void>>();
  return async (base, force = false) => {
    if (!base) return;
    const recent = Date.now() - (asked.get(base) ?? Number.NEGATIVE_INFINITY) < spacingMs;
    if (!running.has(base) && (force || !recent)) {
      asked.set(base, Date.now());
      running.set(
        base,
        ask(base).finally(() => running.delete(base)),
      );
    }
    await running.get(base);
  };
}
