import { changesOver } from './changesOver';

/** The same as `changesOver` for several lists, by name: what a server says of one shows nothing of the others. */
export function changesByList<T extends object>() {
  const changes = changesOver<Readonly<Record<string, T | undefined>>>();
  return {
    make: <A>(name: string, at: string, apply: (list: T) => T, send: () => Promise<A>): Promise<A> =>
      changes.make(
        at,
        // A read of another list gets a field that it lacks, and so doesn't end the change.
        ({ [name]: list, ...others }) => ({ ...others, [name]: list && apply(list) }),
        send,
      ),
    /** Reads a list, and ends the changes that it shows. */
    async read<R extends T>(name: string, at: string, fetch: () => Promise<R>): Promise<R> {
      const request = changes.read(at, async () => ({ [name]: await fetch() }));
      return (await request)[name] as R;
    },
    /** What to show of a list. */
    over: (name: string, at: string, list: T): T => changes.over(at, { [name]: list })[name] ?? list,
    /** The same for components. */
    useOver<R extends T | undefined>(name: string, at: string, list: R): R {
      return changes.useOver(at, list && { [name]: list })?.[name] as R;
    },
  };
}
