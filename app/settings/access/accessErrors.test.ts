/*
 * Checks which refusals get words of their own and which keep the message they came with.
 */
import { expect, test } from 'vitest';
import { ApiError } from '~/core/model/apiError';
import { type Translate, translate } from '~/i18n/runtime';
import { accessError } from './accessErrors';

// Every object inherits a `toString`, so that row proves that a code counts only if the table
// itself has it. The 500 row proves that a known code needs status 400.
test.each([
  [403, 'email', 'Only an admin’s device can see and change who may come in to this server.'],
  [400, 'email', 'That isn’t an email address.'],
  [400, 'role', 'Pick a role: admin, member or guest.'],
  [400, 'services', 'The server didn’t take that list of services.'],
  [400, 'toString', 'HTTP 400'],
  [500, 'email', 'HTTP 500'],
])('a refusal with status %i and the code “%s”', (status, code, message) => {
  const error = new ApiError(`HTTP ${status}`, status, { code });
  expect(accessError(translate as Translate, error)).toMatchObject({ message });
});
