import { addressPart } from '~/lib/text';

type Value = string | number | false | null | undefined;

/** A server path with its query. Keys without a value are left out; a list gives its key once for each entry. */
export function withQuery(path: string, values: Record<string, Value | readonly string[]>): string {
  const pairs = Object.entries(values).flatMap(([key, value]) => {
    const given = [value].flat().filter((one) => one !== undefined && one !== null && one !== false);
    return given.map((one) => `${key}=${addressPart(String(one))}`);
  });
  return pairs.length ? `${path}?${pairs.join('&')}` : path;
}

/** A page's query without the server that it names, whose address is no other server's business. */
export function withoutServer(query: string): string {
  const kept = query
    .replace(/^\?/, '')
    .split('&')
    .filter((pair) => pair && !new URLSearchParams(pair).has('server'));
  return kept.length ? `?${kept.join('&')}` : '';
}

/** Drops empty values; here an empty string and 0 count as empty. */
export const filled = <T>(values: Record<string, T>) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value));

/** Builds a path with URL-encoded segments: encoded`/contacts/${id}/notes`. */
export const encoded = (path: TemplateStringsArray, ...parts: (string | number)[]): string =>
  String.raw({ raw: path }, ...parts.map((part) => addressPart(String(part))));
