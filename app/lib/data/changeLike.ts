import { isRecord, own, sameJson } from './records';

const idOf = (value: unknown) => (isRecord(value) ? (value.id ?? value.session) : undefined);

const isSameEntry = (one: unknown, other: unknown) =>
  idOf(one) === undefined ? sameJson(one, other) : idOf(one) === idOf(other);

function changeList(list: unknown[], was: unknown[], now: unknown[]): unknown[] {
  const find = (entries: unknown[], entry: unknown) => entries.find((other) => isSameEntry(other, entry));
  const isGone = (entry: unknown) => find(was, entry) !== undefined && find(now, entry) === undefined;
  const kept = list.filter((entry) => !isGone(entry));
  const added = now.filter((entry) => find(was, entry) === undefined && find(list, entry) === undefined);
  return [...kept.map((entry) => changeLike(entry, find(was, entry), find(now, entry))), ...added];
}

/**
 * Makes a change of JSON data in another version of it. The change is what `was` there and what is there `now`. Where the
 * other version says something else by now, it stays so.
 */
export function changeLike(version: unknown, was: unknown, now: unknown): unknown {
  if (sameJson(was, now)) return version;
  if (sameJson(version, was)) return now;
  if (Array.isArray(version) && Array.isArray(was) && Array.isArray(now)) return changeList(version, was, now);
  if (!isRecord(version) || !isRecord(was) || !isRecord(now) || idOf(version) !== idOf(was)) return version;
  const fields = Object.keys({ ...was, ...now });
  const changed = fields.map((name) => [name, changeLike(own(version, name), own(was, name), own(now, name))]);
  return { ...version, ...Object.fromEntries(changed) };
}
