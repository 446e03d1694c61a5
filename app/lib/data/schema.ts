/*
 * Builds schemas for lists and records that check each entry by itself, so that a bad one is left
 * out instead of failing the whole. A value that is no array or record at all still fails.
 */
import * as v from 'valibot';

/**
 * A list of one or none lets `flatMap` drop failures, yet keep valid outputs that are null or
 * undefined.
 */
const ifValid = <T>(schema: v.GenericSchema<unknown, T>, entry: unknown): T[] => {
  const parsed = v.safeParse(schema, entry);
  return parsed.success ? [parsed.output] : [];
};

/** An array schema that drops invalid items. */
export const validItems = <T>(schema: v.GenericSchema<unknown, T>) =>
  v.pipe(
    v.array(v.unknown()),
    v.transform((entries) => entries.flatMap((entry) => ifValid(schema, entry))),
  );

/** A record schema that drops invalid entries. */
export const validEntries = <T>(schema: v.GenericSchema<unknown, T>) =>
  v.pipe(
    v.record(v.string(), v.unknown()),
    v.transform((entries): Record<string, T> => {
      const valid = Object.entries(entries).flatMap(([key, entry]) =>
        ifValid(schema, entry).map((value) => [key, value] as const),
      );
      return Object.fromEntries(valid);
    }),
  );
