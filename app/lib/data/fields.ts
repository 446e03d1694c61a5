import * as v from 'valibot';
import { showDirectionMarks } from '~/lib/text';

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

/**
 * Building blocks for response schemas: a missing or invalid field falls back to its default without failing the rest.
 */
export const text = v.fallback(v.string(), '');
export const trimmed = v.fallback(v.pipe(v.string(), v.trim()), '');
/** A command or name that is only shown, never sent back: what it holds can be seen. */
export const shownText = v.fallback(v.pipe(v.string(), v.transform(showDirectionMarks)), '');
export const flag = v.fallback(v.boolean(), false);
export const number = v.fallback(v.number(), 0);
/** True unless the answer says false. */
export const unlessFalse = v.fallback(v.boolean(), true);
/** Whether the field is truthy, whatever its type. */
export const given = v.fallback(v.pipe(v.unknown(), v.transform(Boolean)), false);

/** A required, non-empty string. */
export const filledText = v.pipe(v.string(), v.nonEmpty());

/** A number, which may come as text. */
export const numeric = v.pipe(v.union([v.number(), filledText]), v.transform(Number), v.finite());

/** A server-side id. Some servers number their things, and expect such an id back as a number. */
export const id = v.union([v.string(), v.number()]);
export type Id = v.InferOutput<typeof id>;
/** A server-side id as text: for one that is only compared, or that goes back in an address, where everything is text. */
export const idText = v.pipe(id, v.transform(String), v.nonEmpty());

/** An optional field: undefined when missing or invalid. */
export const maybe = <T>(schema: v.GenericSchema<unknown, T>) => v.fallback(v.optional(schema), undefined);
/** A nullable field: null when missing or invalid. */
export const orNull = <T>(schema: v.GenericSchema<unknown, T>) => v.fallback(v.nullable(schema), null);

export const list = <T>(entry: v.GenericSchema<unknown, T>) => v.fallback(validItems(entry), []);
export const record = <T>(entry: v.GenericSchema<unknown, T>) => v.fallback(validEntries(entry), {});

/** Several fields of one kind. */
export const texts = <const Names extends readonly string[]>(...names: Names) => v.entriesFromList(names, text);
export const flags = <const Names extends readonly string[]>(...names: Names) => v.entriesFromList(names, flag);
export const maybeNumbers = <const Names extends readonly string[]>(...names: Names) =>
  v.entriesFromList(names, maybe(v.number()));

/** Extracts a single field from a response. */
export const field = <T>(name: string, schema: v.GenericSchema<unknown, T>) =>
  v.pipe(
    v.looseObject({}),
    v.transform((answer): unknown => answer[name]),
    schema,
  );
