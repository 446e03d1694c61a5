/** Entries by a key, in the order in which the keys first appear. */
export function groupBy<T>(entries: Iterable<T>, keyOf: (entry: T) => string): Map<string, T[]> {
  const groups = new Map<string, T[]>();
  for (const entry of entries) {
    const key = keyOf(entry);
    const group = groups.get(key);
    if (group) group.push(entry);
    else groups.set(key, [entry]);
  }
  return groups;
}

/** Sorts descending by numeric keys, computed once per entry. The sort is stable. */
export function highestFirst<T>(entries: T[], ...valuesOf: ((entry: T) => number)[]): T[] {
  const valued = entries.map((entry) => ({ entry, values: valuesOf.map((read) => read(entry)) }));
  valued.sort((one, other) => {
    const at = one.values.findIndex((value, index) => value !== other.values[index]);
    return at < 0 ? 0 : (other.values[at] ?? 0) - (one.values[at] ?? 0);
  });
  return valued.map(({ entry }) => entry);
}

/** The first list, followed by what only the second one has. */
export const mergeUnique = <T>(first: Iterable<T>, second: Iterable<T>): T[] => [...new Set([...first, ...second])];
