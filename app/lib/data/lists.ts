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
  // Sorting positions, with a column per key, spares two allocations for each of thousands of entries.
  const columns = valuesOf.map((read) => entries.map((entry) => read(entry)));
  const positions = entries.map((_, at) => at);
  positions.sort((one, other) => {
    for (const column of columns) {
      if (column[one] !== column[other]) return (column[other] ?? 0) - (column[one] ?? 0);
    }
    return 0;
  });
  return positions.map((at) => entries[at] as T);
}

/** A list without the entries that pass. It stays the same one if there are none, so that a store notifies nobody. */
export const without = <T>(entries: T[], isOver: (entry: T) => boolean): T[] =>
  entries.some(isOver) ? entries.filter((entry) => !isOver(entry)) : entries;

/** The first list, followed by what only the second one has. */
export const mergeUnique = <T>(first: Iterable<T>, second: Iterable<T>): T[] => [...new Set([...first, ...second])];

/** A list with or without the value, which comes last; by default, the other way round than it was. */
export const toggled = <T>(list: readonly T[], value: T, on = !list.includes(value)): T[] => {
  if (!on) return list.filter((other) => other !== value);
  return list.includes(value) ? [...list] : [...list, value];
};

/** A list as it is by now, with what was added to an earlier one and taken off it. */
export const withEdits = <T>(now: readonly T[], before: readonly T[], after: readonly T[]): T[] =>
  mergeUnique(
    now.filter((entry) => after.includes(entry) || !before.includes(entry)),
    after.filter((entry) => !before.includes(entry)),
  );
