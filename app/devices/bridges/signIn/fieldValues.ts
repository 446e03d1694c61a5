import type { LoginField } from '~/core/api/people/bridges';
import { matchesPattern } from '~/devices/bridges/loginFields';
import { normalizePhoneNumber, phonePrefixHint } from '~/devices/bridges/phoneNumbers';
import type { TextKey } from '~/i18n/runtime';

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
