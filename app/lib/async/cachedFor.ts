/** Caches an async result for a while. Failures are not cached. */
export function cachedFor<T>(ms: number, ask: () => Promise<T>) {
  let kept: { answer: T; at: number } | undefined;
  const keep = (answer: T): T => {
    kept = { answer, at: Date.now() };
    return answer;
  };
  return {
    keep,
    get: async (): Promise<T> => (kept && Date.now() - kept.at < ms ? kept.answer : keep(await ask())),
    drop(): void {
      kept = undefined;
    },
  };
}
