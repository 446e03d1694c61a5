/*
 * Gives each list name a `changesOver` of its own, made on first use, and passes calls on to it.
 * The instances live in a map that the returned methods share, so reads under another name neither
 * show nor end a change.
 */
import { changesOver } from './changesOver';

/** `changesOver` for several lists, by name: what a server says of one shows nothing of the others. */
export function changesByList<T>() {
  const lists = new Map<string, ReturnType<typeof changesOver<T>>>();
  // Reuses the instance of a name: a fresh one would have lost the changes that `make` or `note`
  // left for later reads.
  const of = (name: string) => {
    const changes = lists.get(name) ?? changesOver<T>();
    lists.set(name, changes);
    return changes;
  };
  return {
    make: <A>(name: string, server: string, apply: (list: T) => T, send: () => Promise<A>): Promise<A> =>
      of(name).make(server, apply, send),
    note: (name: string, server: string, apply: (now: T, read: T) => T) => of(name).note(server, apply),
    read: (name: string, server: string, fetch: () => Promise<T>): Promise<T> => of(name).read(server, fetch),
    readOver: (name: string, server: string, fetch: () => Promise<T>): Promise<T> => of(name).readOver(server, fetch),
    readToSend: (name: string, server: string, fetch: () => Promise<T>): Promise<T> =>
      of(name).readToSend(server, fetch),
    // Undefined until `read` or `readOver` has run for this name and server; `readToSend` keeps no
    // last read, so it doesn't count.
    now: (name: string, server: string): T | undefined => of(name).now(server),
    over: (name: string, server: string, list: T): T => of(name).over(server, list),
    useOver: <R extends T | undefined>(name: string, server: string, list: R): R => of(name).useOver(server, list),
  };
}
