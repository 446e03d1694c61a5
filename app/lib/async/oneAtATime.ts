/**
 * Prevents a job from running concurrently. Calls during a run cause one more run and get its result. Only the first
 * run receives the first call's arguments. The job must handle its own errors.
 */
export function oneAtATime<Result, Brought = void>(job: (brought?: Brought) => Promise<Result>) {
  let running: Promise<Result> | undefined;
  let again = false;

  async function run(brought?: Brought): Promise<Result> {
    again = false;
    const result = await job(brought);
    return again ? run() : result;
  }

  return (brought?: Brought): Promise<Result> => {
    again = true;
    running ??= run(brought).finally(() => {
      running = undefined;
    });
    return running;
  };
}

/**
 * Runs jobs in the order of the calls. The first begins at once, and each other one when the one before has succeeded: after
 * a failure, those that wait for it fail, too.
 */
export function inOrder() {
  let last: Promise<unknown> | undefined;
  return <Result>(job: () => Promise<Result>): Promise<Result> => {
    const turn = last ? last.then(job) : job();
    const end = () => {
      if (last === turn) last = undefined;
    };
    last = turn;
    turn.then(end, end);
    return turn;
  };
}

const mostAtOnce = 4;

/** Runs a job for every item, a few at a time, and never stops at a failure. The outcomes have the items' order. */
export async function settleFew<Item, Result>(items: Item[], run: (item: Item) => Promise<Result>) {
  const outcomes: PromiseSettledResult<Awaited<Result>>[] = [];
  const waiting = items.entries();
  async function work() {
    for (const [at, item] of waiting) [outcomes[at]] = await Promise.allSettled([run(item)]);
  }
  await Promise.all(Array.from({ length: mostAtOnce }, work));
  return outcomes;
}
