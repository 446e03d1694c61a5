/*
 * Reads cookies that the user pasted, as a JSON object or as a Cookie header, and matches them to
 * the fields of a sign-in form. Both forms first become one map from name to text, so the matching
 * does not depend on the format.
 */
import * as v from 'valibot';
import { parseStored } from '~/lib/store';

interface CookieField {
  id: string;
  required: boolean;
  sources: { name: string }[];
}

interface PastedCookies {
  /** By field id. */
  values: Record<string, string>;
  /** The ids of the required fields that got no value. */
  missing: string[];
  /**
   * Set when the text could not be read at all; 'missing' is then empty, so check this first.
   */
  error?: 'unreadable';
}

const jsonObject = v.nullable(v.record(v.string(), v.unknown()));

function readCookies(pasted: string): Map<string, string> | undefined {
  const text = pasted.trim().replace(/^cookie:\s*/i, '');
  if (text.startsWith('{')) {
    const members = parseStored(text, jsonObject, null);
    if (!members) return undefined;
    // Values that are not strings are kept as their JSON text: 5 becomes '5'.
    const asText = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value));
    return new Map(Object.entries(members).map(([name, value]) => [name, asText(value)]));
  }
  if (!text.includes('=')) return undefined;
  const cookies = new Map<string, string>();
  for (const pair of text.split(';')) {
    // Only the first '=' splits, so 'b=x=y' gives 'x=y'. Pairs without a name or without '=' are
    // skipped, and a repeated name keeps its last value.
    const at = pair.indexOf('=');
    if (at > 0) cookies.set(pair.slice(0, at).trim(), pair.slice(at + 1).trim());
  }
  return cookies;
}

/** Picks the wanted cookies from a pasted JSON object or Cookie header. */
export function parseCookiePaste(pasted: string, fields: CookieField[]): PastedCookies {
  const cookies = readCookies(pasted);
  if (!cookies) return { values: {}, missing: [], error: 'unreadable' };
  const found = fields.map(({ id, required, sources }) => {
    const names = [id, ...sources.map(({ name }) => name)];
    // The field's own id is tried before its sources, and an empty value falls through to the next
    // name.
    return { id, required, value: names.map((name) => cookies.get(name)).find(Boolean) };
  });
  return {
    values: Object.fromEntries(found.flatMap(({ id, value }) => (value ? [[id, value]] : []))),
    missing: found.filter(({ required, value }) => required && !value).map(({ id }) => id),
  };
}
