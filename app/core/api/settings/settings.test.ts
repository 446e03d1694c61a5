/*
 * Checks how withSaved merges a saved town into a group: an answered value wins over the typed
 * one, and availability comes from the answer only where it differs from the form before saving.
 */
import { expect, test } from 'vitest';
import { type PersonalGroup, withSaved } from './settings';

const group = (town: string, more: Partial<PersonalGroup> = {}): PersonalGroup => ({
  id: 'me',
  label: '',
  reason: '',
  available: true,
  fields: [{ id: 'town', value: town }] as PersonalGroup['fields'],
  ...more,
});
const signedOut = { available: false };

test.each([
  ['the answer tells the value', group('old'), group('Truro'), group('Truro')],
  ['the answer tells nothing', group('old'), undefined, group('typed')],
  ['saving has signed the account out', group('old'), group('Truro', signedOut), group('Truro', signedOut)],
  ['the user has signed out elsewhere since', group('old', signedOut), group('Truro'), group('Truro', signedOut)],
])('a saved group of fields, where %s', (_, now, answered, expected) => {
  // The form before is signed in throughout, so an answer that still says available: true changes
  // nothing, and a newer sign-out in the group stays.
  expect(withSaved(now, { town: 'typed' }, group('old'), answered)).toEqual(expected);
});
