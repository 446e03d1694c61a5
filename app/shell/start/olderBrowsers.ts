/** Gives an object those of the methods that it lacks. */
function addMissing<Target extends object>(
  target: Target,
  methods: Partial<Pick<Target, keyof Target>> & ThisType<Target>,
): void {
  for (const [name, value] of Object.entries(methods)) {
    if (!(name in target)) Object.defineProperty(target, name, { value, writable: true, configurable: true });
  }
}

/** Adds what the app uses and browsers lack that are older than Chrome 120, Safari 17.4 or Firefox 124. */
export function addMissingFeatures(): void {
  addMissing(AbortSignal, {
    any(signals) {
      const either = new AbortController();
      for (const signal of signals) {
        const abort = () => either.abort(signal.reason);
        if (signal.aborted) abort();
        // Once one has aborted, the others forget this listener.
        else signal.addEventListener('abort', abort, { signal: either.signal });
      }
      return either.signal;
    },
  });
  addMissing(URL, {
    canParse(url, base) {
      try {
        return Boolean(new URL(url, base));
      } catch {
        return false;
      }
    },
  });
  addMissing(Response, {
    json(data, init) {
      const headers = new Headers(init?.headers);
      if (!headers.has('Content-Type')) headers.set('Content-Type', 'application/json');
      return new Response(JSON.stringify(data), { ...init, headers });
    },
  });
  // Browsers without this method draw everything, however far away, so the option that asks for that has nothing to do.
  addMissing(Element.prototype, {
    checkVisibility({ visibilityProperty } = {}) {
      const isDrawn = this.getClientRects().length > 0;
      return isDrawn && !(visibilityProperty && getComputedStyle(this).visibility !== 'visible');
    },
  });
  addMissing(Array.prototype, {
    toSorted(compare) {
      return [...this].sort(compare);
    },
    toReversed() {
      return [...this].reverse();
    },
    toSpliced(...change: [number, number, ...unknown[]]) {
      const copy = [...this];
      copy.splice(...change);
      return copy;
    },
    with(index, value) {
      const copy = [...this];
      copy.splice(index, 1, value);
      return copy;
    },
  });
}
