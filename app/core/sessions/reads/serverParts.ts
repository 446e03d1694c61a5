import { byServer } from '~/core/net/routing/byServer';
import { serverStatus, statusReaders } from '~/core/net/routing/serverStatus';
import { pairingStore } from '~/core/pairing/pairingStore';
import { type ServerInUse, serversInUse } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { mergedStore, sameServersCheck } from '~/core/pairing/serverStore';
import { toError } from '~/lib/async/toError';
import { derivedStore, type ReadableStore } from '~/lib/store';
import { steadyNow } from '~/lib/time';

export const neverAsked = Number.NEGATIVE_INFINITY;

/** What a server has answered last. */
interface LastAnswer<T> {
  res?: T;
  /** When that was asked for, in ms. */
  askedAt: number;
  /** How many requests have failed since, and the last of them why. */
  failures: number;
  error?: Error;
  /** The request under way. */
  asked?: { at: number; answer: Promise<void> };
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
  /** Asks every server for what it has now, and waits for all of them. */
  readAll(): Promise<void>;
}

/** A request that takes longer may have been lost without a word, as while a laptop slept. */
const patienceMs = 10_000;

/** Where nothing is paired, there is still a server to ask. */
const usualServers = (): ServerInUse[] => {
  const paired = serversInUse();
  return paired.length ? paired : [{ base: currentServerBase(), name: '', current: true }];
};

/**
 * Asks several servers the same, and keeps what each has answered last. None waits for another: who shows the answers as one
 * list puts it together anew `onAnswer`.
 */
export function serverParts<T>(
  request: (at: string) => Promise<T>,
  onAnswer: (parts: ServerPart<T>[]) => unknown = () => {},
  servers = usualServers,
): ServerParts<T> {
  const none: LastAnswer<T> = { askedAt: neverAsked, failures: 0 };
  const store = mergedStore<Readonly<Record<string, LastAnswer<T>>>>({});
  const answers = byServer(store, none);

  /** Joins a request that has just left, so that a slow server doesn't collect one for every read. */
  function ask({ base }: ServerInUse): Promise<void> {
    const { asked: underWay } = answers.get(base);
    const at = steadyNow();
    if (underWay && at - underWay.at < patienceMs) return underWay.answer;
    const isStillWanted = sameServersCheck();
    const settle = (next: (last: LastAnswer<T>) => LastAnswer<T>) =>
      answers.set(base, ({ asked, ...last }) => ({ ...next(last), asked: asked === own ? undefined : asked }));
    const answer = request(base).then(
      async (res) => {
        if (!isStillWanted() || at < answers.get(base).askedAt) return;
        settle(() => ({ res, askedAt: at, failures: 0 }));
        await onAnswer(parts.get());
      },
      (thrown) => {
        const error = toError(thrown);
        if (isStillWanted() && at > answers.get(base).askedAt) {
          settle((last) => ({ ...last, failures: last.failures + 1, error }));
        }
        throw error;
      },
    );
    const own = { at, answer };
    answers.set(base, (last) => ({ ...last, asked: own }));
    return answer;
  }

  function forgetAsked(): void {
    for (const { base } of servers()) answers.set(base, ({ asked: _, ...last }) => last);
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
      await Promise.allSettled(asked);
      await anyOf(asked);
    },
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

/** The servers whose part is missing or out of date. So many lost answers in a row aren't worth a word. */
export const missingOf = (parts: ServerPart<unknown>[], toleratedFailures = 0): MissingServer[] =>
  parts.flatMap(({ server: { base, name }, res, error, failures }) =>
    failures > toleratedFailures || !(res || error)
      ? { base, name, error, isAwaited: !error && serverStatus(base) !== 'offline' }
      : [],
  );
