/*
 * Checks which addresses isWebAddress lets through, by scheme and by resolved path.
 */
import { expect, test } from 'vitest';
import { isWebAddress } from './webAddress';

// Parsing resolves the encoded dots, turns the backslash into a slash and removes the tab. In the
// last row the reserved name is not at the start of the path.
test.each([
  ['HTTPS://accounts.example.org/device', true],
  ['javascript:alert(1)', false],
  ['intent://scan#Intent;end', false],
  ['https://localhost/_capacitor_file_/data/login.db', false],
  ['https://localhost/x/%2e%2e/_capacitor_file_/page.html', false],
  ['https://localhost/%5Fcapacitor_content_/media/1', false],
  ['https://localhost\\_capa\tcitor_file_/page.html', false],
  ['https://example.org/docs/_capacitor_file_', true],
])('%s may be opened: %s', (url, opens) => {
  expect(isWebAddress(url)).toBe(opens);
});
