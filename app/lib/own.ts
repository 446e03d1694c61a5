/**
 * What a record holds under a name that came from outside. Looked up plainly, "constructor" and its like would be found
 * in every record.
 */
export const own = <T>(record: Readonly<Record<string, T>>, name: string): T | undefined =>
  Object.hasOwn(record, name) ? record[name] : undefined;
