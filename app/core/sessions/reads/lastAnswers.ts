import { knownMove } from '~/core/net/routing/moved';
import { lastAnsweredAt, serverStatus } from '~/core/net/routing/serverStatus';
import type { ServerInUse } from '~/core/pairing/pairings';
import { mergedStore, sameServersCheck } from '~/core/pairing/serverStore';
import { toError } from '~/lib/async/toError';
import { mergeUnique } from '~/lib/data/lists';
import { createEvent, useStore } from '~/lib/store';
import { sleep, steadyNow } from '~/lib/time';

/** What a server answered last. */
interface LastAnswer<T> {
  res?: T;
  /** When that was asked for, in ms. */
  askedAt: number;
  /** How many of its requests have failed since, and the last of them why. */
  failures: number;
  error?: Error;
}

export interface ServerResult<T> extends LastAnswer<T> {
  /** Absent when only the current server is asked, and that is not among the paired ones. */
  server?: ServerInUse;
}

interface PairedServerResult<T> extends ServerResult<T> {
  server: ServerInUse;
}

/** How long a screen waits for its slower servers, in ms. */
const waitMs = 3_000;

/** If a server answers other requests so long after this one, in ms, the connection was lost without a word. */
const hungMs = 8_000;

/** When a late answer comes, the others needn't be asked again that are younger than this, in ms. */
const reusedMs = 30_000;

const lateAnswers = createEvent();

/** Calls the listener when a server has answered for which a screen no longer waited. Returns an unsubscribe function. */
export const onLateAnswer = lateAnswers.on;

/** The servers for which a screen has stopped waiting, and which have not answered since. */
const overdue = mergedStore<readonly string[]>([]);

/** Whether the things of another server are missing on screen because it is slow. */
export const useIsOverdue = (base: string) => useStore(overdue, (bases) => bases.includes(base));

/** The server at its present address: it may have moved while it was asked. */
export const atPresentAddress = (server: ServerInUse): ServerInUse => ({
  ...server,
  base: knownMove(server.base) ?? server.base,
});

/**
 * Sends one request to several servers, and keeps the last answer of each. What it returns waits a little for all of them,
 * and gives what each has answered last. With `reuse`, no server is asked that has just answered.
 */
export function lastAnswers<T>(request: (server: ServerInUse) => Promise<T>) {
  /** By the server's address. */
  const answers = mergedStore<ReadonlyMap<string, LastAnswer<T>>>(new Map());
  /** They resolve to whether the server has answered. */
  const pending = mergedStore<ReadonlyMap<string, { answer: Promise<boolean>; since: number }>>(new Map());
  const none: LastAnswer<T> = { askedAt: Number.NEGATIVE_INFINITY, failures: 0 };
  const lastOf = (base: string) => answers.get().get(base) ?? none;
  /** The servers without which a read has ended. */
  const leftOut = new Set<string>();

  /** Joins the request under way, so that a silent server doesn't collect one for every read. */
  function ask(server: ServerInUse): Promise<boolean> {
    const { base } = server;
    const underWay = pending.get().get(base);
    if (underWay && lastAnsweredAt(base) - underWay.since < hungMs) return underWay.answer;
    const isStillWanted = sameServersCheck();
    const askedAt = Date.now();
    const since = steadyNow();
    const settle = (next: LastAnswer<T>): boolean => {
      // A later request has taken the place of one that hung.
      if (!isStillWanted() || pending.get().get(base)?.since !== since) return false;
      pending.set((all) => new Map([...all].filter(([other]) => other !== base)));
      answers.set((all) => new Map(all).set(base, next));
      overdue.set((bases) => (bases.includes(base) ? bases.filter((other) => other !== base) : bases));
      if (leftOut.delete(base) && !next.error) lateAnswers.emit();
      return !next.error;
    };
    const asked = request(server).then(
      (res) => settle({ res, askedAt, failures: 0 }),
      (error) => settle({ ...lastOf(base), failures: lastOf(base).failures + 1, error: toError(error) }),
    );
    pending.set((all) => new Map(all).set(base, { answer: asked, since }));
    return asked;
  }

  const hasJustAnswered = ({ base }: ServerInUse) => {
    const { askedAt, failures } = lastOf(base);
    return !failures && Math.abs(Date.now() - askedAt) < reusedMs;
  };

  return async (servers: ServerInUse[], signal?: AbortSignal, reuse = false): Promise<PairedServerResult<T>[]> => {
    const asked = servers.map((server) => ({
      // One that was offline a moment ago, or has unpaired this device, is asked again, but not waited for.
      isExpected: !serverStatus(server.base),
      answer: reuse && hasJustAnswered(server) ? Promise.resolve(true) : ask(server),
    }));
    const expected = asked.flatMap(({ isExpected, answer }) => (isExpected ? answer : []));
    const all = Promise.all(asked.map(({ answer }) => answer));
    const one = new Promise<void>((resolve) => {
      for (const { answer } of asked) void answer.then((hasAnswered) => hasAnswered && resolve());
      void all.then(() => resolve());
    });
    await Promise.all([one, Promise.race([Promise.all(expected), sleep(waitMs, signal)])]);
    const missing = servers.map(({ base }) => base).filter((base) => pending.get().has(base));
    for (const base of missing) leftOut.add(base);
    const unknown = missing.filter((base) => !lastOf(base).res);
    if (unknown.length && !signal?.aborted) overdue.set((bases) => mergeUnique(bases, unknown));
    return servers.map((server) => ({ server: atPresentAddress(server), ...lastOf(server.base) }));
  };
}
