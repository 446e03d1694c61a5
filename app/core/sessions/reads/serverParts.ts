import { byServer } from '~/core/net/routing/byServer';
import { serverStatus, statusReaders } from '~/core/net/routing/serverStatus';
import { pairingStore } from '~/core/servers/pairingStore';
import { type ServerInUse, serversInUse } from '~/core/servers/pairings';
import { currentServerBase } from '~/core/servers/serverBase';
import { mergedStore, sameServersCheck } from '~/core/servers/serverStore';
import { toError } from '~/lib/async/toError';
import { derivedStore, type ReadableStore } from '~/lib/store';
import { sleep, steadyNow } from '~/lib/time';

export const neverAsked = Number.NEGATIVE_INFINITY;

/** What a server has answered last. */
interface LastAnswer<T> {
  res?: T;
  /** When that was asked for, in ms. */
  askedAt: number;
  /** How many requests have failed since, and the last of them why. */
  failures: number;
  error?: Error;
}

interface Asked {
  at: number;
  answer?: Promise<void>;
}

/** One server's part of a list. */
export interface ServerPart<T> extends LastAnswer<T> {
  server: ServerInUse;
}

export interface ServerParts<T> {
  /** The current server's first; without those that have unpaired this device. */
  parts: ReadableStore<ServerPart<T>[]>;
  /** Asks every server. Resolves as soon as one has answered, and rejects if all of them fail. */
  read(): Promise<void>;
  /** The next read doesn't wait for what was asked before: that is out of date, or hangs. */
  forgetAsked(): void;
  /** Asks every server for what it has now, and waits a little for the slower ones, too. */
  readAll(): Promise<void>;
}

/** A request that takes longer may have been lost without a word, as while a laptop slept. */
const patienceMs = 10_000;

/** So long do the others wait for a slow server once one has answered. */
const restMs = 3_000;

/** After a single lost answer, a server still counts as there. */
export const toleratedFailures = 1;

/**
 * Asks several servers the same, and keeps what each has answered last. None waits for another: who shows the answers as one
 * list puts it together anew `onAnswer`.
 */
export function serverParts<T>(
  request: (server: string) => Promise<T>,
  onAnswer: (parts: ServerPart<T>[]) => unknown = () => {},
  known = serversInUse,
): ServerParts<T> {
  /** Where none is known, there is still a server to ask. */
  const servers = (): ServerInUse[] => {
    const all = known();
    return all.length ? all : [{ base: currentServerBase(), name: '', current: true }];
  };
  const none: LastAnswer<T> = { askedAt: neverAsked, failures: 0 };
  const store = mergedStore<Readonly<Record<string, LastAnswer<T>>>>({});
  const answers = byServer(store, none);

  /** The requests under way. Nobody shows them, so they are kept apart. */
  const underWay = byServer(mergedStore<Readonly<Record<string, Asked>>>({}), { at: neverAsked });

  /** Joins a request that has just left, so that a slow server doesn't collect one for every read. */
  function ask({ base }: ServerInUse): Promise<void> {
    const at = steadyNow();
    const before = underWay.get(base);
    if (before.answer && at - before.at < patienceMs) return before.answer;
    const isStillWanted = sameServersCheck();
    const settle = (next: (last: LastAnswer<T>) => LastAnswer<T>): boolean => {
      if (!isStillWanted()) return false;
      if (underWay.get(base) === own) underWay.forget(base);
      // A later request may have been answered first.
      const isNewest = at >= answers.get(base).askedAt;
      if (isNewest) answers.set(base, next);
      return isNewest;
    };
    const answer = request(base).then(
      async (res) => {
        if (settle(() => ({ res, askedAt: at, failures: 0 }))) await onAnswer(parts.get());
      },
      (thrown) => {
        const error = toError(thrown);
        settle((last) => ({ ...last, failures: last.failures + 1, error }));
        throw error;
      },
    );
    const own = { at, answer };
    underWay.set(base, own);
    return answer;
  }

  function forgetAsked(): void {
    for (const { base } of servers()) underWay.forget(base);
  }

  /** The error is that of the current server. */
  const anyOf = (asked: Promise<void>[]) =>
    Promise.any(asked).catch(({ errors }: AggregateError) => Promise.reject(errors[0]));

  const parts = derivedStore([store, pairingStore, statusReaders], () =>
    servers()
      .filter(({ base }) => serverStatus(base) !== 'unpaired')
      .map((server) => ({ ...answers.get(server.base), server })),
  );

  return {
    parts,
    read: () => anyOf(servers().map(ask)),
    forgetAsked,
    async readAll() {
      forgetAsked();
      const asked = servers().map(ask);
      await anyOf(asked);
      await Promise.race([Promise.allSettled(asked), sleep(restMs)]);
    },
  };
}

/** Merges the parts after each answer. A result that a later one has overtaken is dropped, as is one of other servers. */
export function mergedInOrder<T, M>(
  merge: (parts: ServerPart<T>[]) => Promise<M>,
  take: (merged: M, parts: ServerPart<T>[]) => void,
) {
  let [begun, taken] = [0, 0];
  return async (parts: ServerPart<T>[]): Promise<void> => {
    const isStillWanted = sameServersCheck();
    begun += 1;
    const turn = begun;
    const merged = await merge(parts);
    if (!isStillWanted() || turn < taken) return;
    taken = turn;
    take(merged, parts);
  };
}

/** A server whose part of a list or a search is missing, or older than the rest. */
export interface MissingServer {
  base: string;
  name: string;
  error?: Error;
  /** It has not answered yet, but may. */
  isAwaited?: boolean;
}

const nobody: MissingServer[] = [];

/** The servers whose part is missing or out of date. So many lost answers in a row aren't worth a word. */
export function missingOf(parts: ServerPart<unknown>[], toleratedFailures = 0): MissingServer[] {
  const missing = parts.flatMap(({ server: { base, name }, res, error, failures }) =>
    failures > toleratedFailures || !(res || error)
      ? { base, name, error, isAwaited: !error && serverStatus(base) !== 'offline' }
      : [],
  );
  // What shows them is drawn anew only if there are any.
  return missing.length ? missing : nobody;
}
