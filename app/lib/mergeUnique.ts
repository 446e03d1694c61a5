/** The first list, followed by what only the second one has. */
export const mergeUnique = <T>(first: Iterable<T>, second: Iterable<T>): T[] => [...new Set([...first, ...second])];
