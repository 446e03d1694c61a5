import * as v from 'valibot';

const ifValid = <T>(schema: v.GenericSchema<unknown, T>, entry: unknown): T[] => {
  const parsed = v.safeParse(schema, entry);
  return parsed.success ? [parsed.output] : [];
};

/** A list of which only the sound entries are taken. */
export const validItems = <T>(schema: v.GenericSchema<unknown, T>) =>
  v.pipe(
    v.array(v.unknown()),
    v.transform((entries) => entries.flatMap((entry) => ifValid(schema, entry))),
  );

/** A record of which only the sound entries are taken. */
export const validEntries = <T>(schema: v.GenericSchema<unknown, T>) =>
  v.pipe(
    v.record(v.string(), v.unknown()),
    v.transform((entries): Record<string, T> => {
      const sound = Object.entries(entries).flatMap(([key, entry]) =>
        ifValid(schema, entry).map((value) => [key, value] as const),
      );
      return Object.fromEntries(sound);
    }),
  );
