import { expect, test } from 'vitest';
import { isWebAddress } from './webAddress';

test.each([
  ['HTTPS://accounts.example.org/device', true],
  ['javascript:alert(1)', false],
  ['intent://scan#Intent;end', false],
  ['https://localhost/_capacitor_file_/data/login.db', false],
])('%s may be opened: %s', (url, opens) => {
  expect(isWebAddress(url)).toBe(opens);
});
