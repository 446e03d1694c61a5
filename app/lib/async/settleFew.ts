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
