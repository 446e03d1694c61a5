/** Resolves once the user has clicked or typed in this page: until then a browser may refuse to play sound. */
export function pageUsed(): Promise<unknown> {
  if (navigator.userActivation?.hasBeenActive !== false) return Promise.resolve();
  return new Promise((resolve) => {
    for (const type of ['pointerup', 'keyup']) addEventListener(type, resolve, { capture: true, once: true });
  });
}

/**
 * Runs something in only one of the open tabs; when that one ends, the next takes over. A tab that has been `used`
 * takes over from one that hasn't. Returns a function that ends this tab's part.
 */
export function startInOneTab(name: string, start: () => () => void, used: Promise<unknown>): () => void {
  const { locks } = navigator;
  // A page served over plain http has no locks.
  if (!locks) return start();

  const ended = new AbortController();
  const { signal } = ended;
  const untilEnded = new Promise((resolve) => signal.addEventListener('abort', resolve));
  let stop: (() => void) | undefined;
  let isFirstUsed = false;

  function run() {
    if (!signal.aborted) stop ??= start();
    return untilEnded;
  }

  function waitForTurn(): void {
    locks.request(name, { signal }, run).catch((error: Error) => {
      if (signal.aborted || isFirstUsed) return;
      // Any other error means that the browser denies locks to this page.
      if (error.name !== 'AbortError') return void run();
      stop?.();
      stop = undefined;
      waitForTurn();
    });
  }

  function takeOver() {
    isFirstUsed = true;
    return locks.request(name, { steal: true }, run);
  }

  waitForTurn();
  used.then(() => locks.request(`${name}.used`, { signal }, takeOver)).catch(() => {});
  return () => {
    ended.abort();
    stop?.();
  };
}
