/** Sorts by numbers, the highest first. The numbers are worked out once for each entry, and equal ones keep their order. */
export function highestFirst<T>(entries: T[], ...valuesOf: ((entry: T) => number)[]): T[] {
  const valued = entries.map((entry) => ({ entry, values: valuesOf.map((read) => read(entry)) }));
  valued.sort((one, other) => {
    const at = one.values.findIndex((value, index) => value !== other.values[index]);
    return at < 0 ? 0 : (other.values[at] ?? 0) - (one.values[at] ?? 0);
  });
  return valued.map(({ entry }) => entry);
}
