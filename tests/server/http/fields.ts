import { isRecord } from '~/lib/data/records';

/** Returns what to send in place of a value. `place` names the route and the field, such as "/me.user.name". */
export type Change = (value: unknown, place: string) => unknown;

/** Passes every field of an answer, or of an event's data, through `change`, the inner ones first. */
export function changeFields(value: unknown, place: string, change: Change): unknown {
  if (isRecord(value) && typeof value.toJSON === 'function') return changeFields(value.toJSON(), place, change);
  const field = (inner: unknown, name: string | number) =>
    change(changeFields(inner, `${place}.${name}`, change), `${place}.${name}`);
  if (Array.isArray(value)) return value.map(field);
  if (value?.constructor !== Object) return value;
  return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, field(inner, name)]));
}
