import * as v from 'valibot';

/** What the forms of plugin answers are made of: a field that is missing or wrong takes its default. */
export const flag = v.fallback(v.boolean(), false);
export const text = v.fallback(v.string(), '');
export const trimmed = v.fallback(v.pipe(v.string(), v.trim()), '');
export const filled = v.pipe(v.string(), v.nonEmpty());

/** A field that older shells lack. */
export const maybe = <T>(form: v.GenericSchema<unknown, T>) => v.fallback(v.optional(form), undefined);

/** The one field of an answer that matters. */
export const field = <T>(name: string, form: v.GenericSchema<unknown, T>) =>
  v.pipe(
    v.looseObject({}),
    v.transform((answer): unknown => answer[name]),
    form,
  );
