import { changesOver } from './changesOver';

/** `changesOver` for several lists, by name: what a server says of one shows nothing of the others. */
export function changesByList<T>() {
  const lists = new Map<string, ReturnType<typeof changesOver<T>>>();
  const of = (name: string) => {
    const changes = lists.get(name) ?? changesOver<T>();
    lists.set(name, changes);
    return changes;
  };
  return {
    make: <A>(name: string, at: string, apply: (list: T) => T, send: () => Promise<A>): Promise<A> =>
      of(name).make(at, apply, send),
    note: (name: string, at: string, apply: (now: T, read: T) => T) => of(name).note(at, apply),
    read: (name: string, at: string, fetch: () => Promise<T>): Promise<T> => of(name).read(at, fetch),
    readOver: (name: string, at: string, fetch: () => Promise<T>): Promise<T> => of(name).readOver(at, fetch),
    readToSend: (name: string, at: string, fetch: () => Promise<T>): Promise<T> => of(name).readToSend(at, fetch),
    now: (name: string, at: string): T | undefined => of(name).now(at),
    over: (name: string, at: string, list: T): T => of(name).over(at, list),
    useOver: <R extends T | undefined>(name: string, at: string, list: R): R => of(name).useOver(at, list),
  };
}
