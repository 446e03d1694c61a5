import { mergedStore } from '~/core/servers/serverStore';
import { sameJson } from '~/lib/data/records';
import { unlessPageUnloads } from '~/lib/dom/unload';
import { steadyNow } from '~/lib/time';
import { byServer } from './byServer';

interface Change<T> {
  /**
   * Makes the change in `now`: what was read, with the changes before this one. Where that has it already, this changes
   * nothing. What only the server knows, such as a default, is taken from `read`.
   */
  apply: (now: T, read: T) => T;
  /** When the server answered it, in ms; infinite until then. */
  at: number;
  /** A read has it, so it lies over no more. */
  isShown?: boolean;
}

const noChanges: readonly never[] = [];
/** So long may the slowest list not know what has changed. */
export const longestLagMs = 30_000;

/**
 * What was changed here lies over what a server says of something, until a read shows it: real lists are a little behind.
 * It outlives the screen that made the change. A read that began `longestLagMs` after the answer knows better, whatever it
 * says.
 */
export function changesOver<T>() {
  const store = mergedStore<Readonly<Record<string, readonly Change<T>[]>>>({});
  const all = byServer(store, noChanges);
  const lastReads = byServer<T | undefined>(mergedStore({}), undefined);
  const applyAll = (changes: readonly Change<T>[], read: T): T =>
    changes.reduce((shown, { apply, isShown }) => (isShown ? shown : apply(shown, read)), read);
  /**
   * What shows by now; undefined before the first read. What a change makes of it, such as a count, is worked out once, as
   * it is sent: later reads may have the change.
   */
  function now(server: string): T | undefined {
    const read = lastReads.get(server);
    return read && applyAll(all.get(server), read);
  }
  return {
    /** Shows a change at once, and takes it back if the request fails. Rejects then. */
    async make<A>(server: string, apply: Change<T>['apply'], send: () => Promise<A>): Promise<A> {
      const change: Change<T> = { apply, at: Number.POSITIVE_INFINITY };
      const put = (...next: Change<T>[]) =>
        all.set(server, (now) => now.flatMap((one) => (one === change ? next : one)));
      all.set(server, (now) => [...now, change]);
      try {
        const answer = await unlessPageUnloads(send());
        put({ apply, at: steadyNow() });
        return answer;
      } catch (error) {
        put();
        throw error;
      }
    },
    /** Shows a change that the server has already made. */
    note(server: string, apply: Change<T>['apply']): void {
      all.set(server, (now) => [...now, { apply, at: steadyNow() }]);
    },
    /** Reads, and ends the changes that the answer shows. */
    async read(server: string, fetch: () => Promise<T>): Promise<T> {
      const askedAt = steadyNow();
      const read = await fetch();
      lastReads.set(server, () => read);
      const isExpired = ({ at: answeredAt }: Change<T>) => askedAt - answeredAt > longestLagMs;
      const isOver = (change: Change<T>) =>
        change.isShown || (askedAt > change.at && (isExpired(change) || sameJson(change.apply(read, read), read)));
      const changes = all.get(server);
      // A change may take back an earlier one. Until the read shows that, it can't show this one.
      const open = changes.findIndex((change) => !isOver(change));
      const ended = open < 0 ? changes : changes.slice(0, open);
      if (ended.some((change) => !change.isShown || isExpired(change))) {
        const shown = ended.filter((change) => !isExpired(change)).map((change) => ({ ...change, isShown: true }));
        all.set(server, [...shown, ...changes.slice(ended.length)]);
      }
      return read;
    },
    /**
     * Reads a list that is to be sent whole. It has every change of the last `longestLagMs`, also those that an earlier read
     * has shown: this one may be from before them.
     */
    async readToSend(server: string, fetch: () => Promise<T>): Promise<T> {
      const read = await fetch();
      const recent = all.get(server).filter((change) => steadyNow() - change.at <= longestLagMs);
      return recent.reduce<T>((now, { apply }) => apply(now, read), read);
    },
    /** Reads, and returns what to show. */
    async readOver(server: string, fetch: () => Promise<T>): Promise<T> {
      const read = await this.read(server, fetch);
      return this.over(server, read);
    },
    now,
    /** What to show of a read. */
    over: (server: string, read: T): T => applyAll(all.get(server), read),
    /** What a component shows of a read, also after the next change. */
    useOver<R extends T | undefined>(server: string, read: R): R {
      const changes = all.useValue(server);
      return read === undefined ? read : (applyAll(changes, read as T) as R);
    },
    get: store.get,
    subscribe: store.subscribe,
  };
}
