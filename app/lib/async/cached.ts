/** Caches async results by key. Concurrent callers share one request, and only failures are retried. */
export function cachedByKey<T>(ask: (key: string) => Promise<T>) {
  const answers = new Map<string, Promise<T>>();
  return {
    get(key: string): Promise<T> {
      const known = answers.get(key);
      if (known) return known;
      const asked = ask(key);
      answers.set(key, asked);
      asked.catch(() => answers.get(key) === asked && answers.delete(key));
      return asked;
    },
    drop: (key: string) => void answers.delete(key),
  };
}

/** Lets concurrent callers with the same key share one request. Its result is not kept. */
export function sharedByKey<T>(ask: (key: string) => Promise<T>): (key: string) => Promise<T> {
  const running = new Map<string, Promise<T>>();
  return (key) => {
    const known = running.get(key);
    if (known) return known;
    const asked = ask(key).finally(() => running.delete(key));
    running.set(key, asked);
    return asked;
  };
}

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
    /** The last answer, however old. */
    last: () => kept?.answer,
    /** Has the next caller ask anew. */
    drop(): void {
      if (kept) kept.at = Number.NEGATIVE_INFINITY;
    },
  };
}
