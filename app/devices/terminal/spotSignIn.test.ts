import { expect, test } from 'vitest';
import { spotSignIn } from './spotSignIn';

test.each([
  [['See https://a.example/docs'], '', ''],
  [
    ['https://a.example/auth', '(https://b.example/Device?x=1).', 'https://c.example/help'],
    'https://b.example/Device?x=1',
    '',
  ],
  [[`open 'https://a.example/login?x[0]=1*' now`], 'https://a.example/login?x[0]=1*', ''],
  [['AAAA-1111', 'BBBB-222222 or CCCC-3333', 'dddd-4444'], '', 'BBBB-222222'],
])('%j', (lines, url, code) => {
  expect(spotSignIn(lines)).toEqual({ url, code });
});
