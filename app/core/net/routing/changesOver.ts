import { mergedStore } from '~/core/pairing/serverStore';
import { sameJson } from '~/lib/data/records';
import { steadyNow } from '~/lib/time';
import { byServer } from './byServer';

interface Change<T> {
  apply: (read: T) => T;
  /** When the server answered it, in ms; infinite until then. */
  at: number;
}

const noChanges: readonly never[] = [];
const longestLagMs = 30_000;

/**
 * What was changed here lies over what a server says of something, until a read shows it: real lists are a little behind.
 * It outlives the page that made the change. A read that began `longestLagMs` after the answer knows better, whatever it
 * says.
 */
export function changesOver<T>() {
  const store = mergedStore<Readonly<Record<string, readonly Change<T>[]>>>({});
  const all = byServer(store, noChanges);
  const applyAll = (changes: readonly Change<T>[], read: T): T =>
    changes.reduce((shown, { apply }) => apply(shown), read);
  return {
    /** Shows a change at once, and takes it back if the request fails. Rejects then. */
    async make<A>(at: string, apply: Change<T>['apply'], send: () => Promise<A>): Promise<A> {
      const change: Change<T> = { apply, at: Number.POSITIVE_INFINITY };
      const put = (...next: Change<T>[]) => all.set(at, (now) => now.flatMap((one) => (one === change ? next : one)));
      all.set(at, (now) => [...now, change]);
      try {
        const answer = await send();
        put({ apply, at: steadyNow() });
        return answer;
      } catch (error) {
        put();
        throw error;
      }
    },
    /** Shows a change that the server has already made. */
    note: (at: string, apply: Change<T>['apply']) => all.set(at, (now) => [...now, { apply, at: steadyNow() }]),
    /** Reads, and ends the changes that the answer shows. */
    async read(at: string, fetch: () => Promise<T>): Promise<T> {
      const askedAt = steadyNow();
      const read = await fetch();
      const isOver = (change: Change<T>) =>
        askedAt > change.at && (askedAt - change.at > longestLagMs || sameJson(change.apply(read), read));
      // A change may take back an earlier one. Until the read shows that, it can't show this one.
      const [first] = all.get(at);
      if (first && isOver(first)) {
        all.set(at, (now) => now.filter((_, index) => !now.slice(0, index + 1).every(isOver)));
      }
      return read;
    },
    /** Reads, and returns what to show. */
    async readOver(at: string, fetch: () => Promise<T>): Promise<T> {
      const read = await this.read(at, fetch);
      return this.over(at, read);
    },
    /** What to show of a read. */
    over: (at: string, read: T): T => applyAll(all.get(at), read),
    /** The same for components. */
    useOver<R extends T | undefined>(at: string, read: R): R {
      const changes = all.useValue(at);
      return read === undefined ? read : (applyAll(changes, read as T) as R);
    },
    get: store.get,
    subscribe: store.subscribe,
  };
}
