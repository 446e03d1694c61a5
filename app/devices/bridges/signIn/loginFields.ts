import type { InputHTMLAttributes } from 'react';
import * as v from 'valibot';
import type { LoginField } from '~/core/api/people/bridges';
import type { TextKey } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { parseStored } from '~/lib/store';
import { webAddressPattern } from '~/lib/text';
import { normalizePhoneNumber, phonePrefixHint } from './phoneNumbers';

type InputHints = Pick<InputHTMLAttributes<HTMLInputElement>, 'type' | 'inputMode' | 'autoComplete'>;

const hints: Record<string, InputHints> = {
  password: { type: 'password', autoComplete: 'current-password' },
  phone_number: { type: 'tel', inputMode: 'tel', autoComplete: 'tel' },
  email: { type: 'email', inputMode: 'email', autoComplete: 'email' },
  '2fa_code': { type: 'text', inputMode: 'numeric', autoComplete: 'one-time-code' },
  url: { type: 'url', inputMode: 'url', autoComplete: 'url' },
  domain: { type: 'text', inputMode: 'url', autoComplete: 'off' },
  username: { type: 'text', autoComplete: 'username' },
};

/** The attributes of the text box for a sign-in field. */
export const fieldInputAttrs = ({ type }: Pick<LoginField, 'type'>): InputHints =>
  own(hints, type) ?? { type: 'text', autoComplete: 'off' };

/** Whether a whole value fits a server's pattern. A missing or invalid pattern never blocks the user. */
export function matchesPattern(pattern: string | undefined, value: string): boolean {
  try {
    return !pattern || new RegExp(`^(?:${pattern})$`).test(value);
  } catch {
    return true;
  }
}

const link = new RegExp(`(${webAddressPattern})`, 'i');

/** Splits a bridge's instructions into plain text and links. */
export const splitLinks = (instructions: string): { text: string; url?: string }[] =>
  instructions.split(link).flatMap((text, at) => (text ? { text, ...(at % 2 === 1 && { url: text }) } : []));

const fewestPhoneDigits = 7;

/** What a field holds before the user types. */
export function startingText({ type, default_value: given, options }: LoginField): string {
  // A select shows its first option in place of a default that it doesn't have.
  if (type === 'select' && options[0] !== undefined && !options.includes(given)) return options[0];
  return given || (type === 'phone_number' ? phonePrefixHint() : '');
}

/** The value to send for what was typed into a field, and why it cannot be sent, if so. */
export function readField(
  field: Pick<LoginField, 'type' | 'pattern'>,
  typed: string,
): { value: string; error?: TextKey } {
  const isPhone = field.type === 'phone_number';
  const text = field.type === 'password' ? typed : typed.trim();
  const value = isPhone ? normalizePhoneNumber(typed) : text;
  const isEmpty = isPhone ? value.replace('+', '').length < fewestPhoneDigits : !value.trim();
  if (isEmpty) return { value, error: 'bridges.fieldEmpty' };
  return matchesPattern(field.pattern, value) ? { value } : { value, error: 'bridges.fieldPattern' };
}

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
  error?: 'unreadable';
}

const jsonObject = v.nullable(v.record(v.string(), v.unknown()));

function readCookies(pasted: string): Map<string, string> | undefined {
  const text = pasted.trim().replace(/^cookie:\s*/i, '');
  if (text.startsWith('{')) {
    const members = parseStored(text, jsonObject, null);
    if (!members) return undefined;
    const asText = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value));
    return new Map(Object.entries(members).map(([name, value]) => [name, asText(value)]));
  }
  if (!text.includes('=')) return undefined;
  const cookies = new Map<string, string>();
  for (const pair of text.split(';')) {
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
    return { id, required, value: names.map((name) => cookies.get(name)).find(Boolean) };
  });
  return {
    values: Object.fromEntries(found.flatMap(({ id, value }) => (value ? [[id, value]] : []))),
    missing: found.filter(({ required, value }) => required && !value).map(({ id }) => id),
  };
}
