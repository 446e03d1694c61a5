import * as v from 'valibot';
import { validEntries, validItems } from './schema';

/** What the forms of answers are made of: a field that is missing or wrong takes its default, alone. */
export const text = v.fallback(v.string(), '');
export const trimmed = v.fallback(v.pipe(v.string(), v.trim()), '');
export const flag = v.fallback(v.boolean(), false);
export const number = v.fallback(v.number(), 0);
/** True unless the answer says false. */
export const unlessFalse = v.fallback(v.boolean(), true);
/** Whether the answer has the field at all, whatever it holds. */
export const given = v.fallback(v.pipe(v.unknown(), v.transform(Boolean)), false);

/** A text that has to be there. */
export const filledText = v.pipe(v.string(), v.nonEmpty());

/** What a server knows something by. */
export const id = v.union([v.string(), v.number()]);
export type Id = v.InferOutput<typeof id>;

/** A field whose absence means something. */
export const maybe = <T>(form: v.GenericSchema<unknown, T>) => v.fallback(v.optional(form), undefined);
/** A field that may also say "none". */
export const orNull = <T>(form: v.GenericSchema<unknown, T>) => v.fallback(v.nullable(form), null);

export const list = <T>(entry: v.GenericSchema<unknown, T>) => v.fallback(validItems(entry), []);
export const record = <T>(entry: v.GenericSchema<unknown, T>) => v.fallback(validEntries(entry), {});

/** Where a file can be opened for a while: a path of the server that answers, or a page. Nothing else may be opened. */
export const fileLink = v.object({ url: v.pipe(v.string(), v.regex(/^(\/|https?:\/\/)/i)) });

/** Several fields of one kind. */
export const texts = <const Names extends readonly string[]>(...names: Names) => v.entriesFromList(names, text);
export const flags = <const Names extends readonly string[]>(...names: Names) => v.entriesFromList(names, flag);
export const maybeNumbers = <const Names extends readonly string[]>(...names: Names) =>
  v.entriesFromList(names, maybe(v.number()));

/** The one field of an answer that matters. */
export const field = <T>(name: string, form: v.GenericSchema<unknown, T>) =>
  v.pipe(
    v.looseObject({}),
    v.transform((answer): unknown => answer[name]),
    form,
  );
