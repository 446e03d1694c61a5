/*
 * Checks how file sizes, paths and download names are shown, which addresses get the server's
 * credential, and what message a failed save has. The cases are tables of inputs with expected
 * results.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { downloadName, needsServerAuth, SaveError } from '~/core/native/files/saving';
import { folderLabel, formatSize, splitPath } from './describe';

beforeAll(() => vi.stubGlobal('localStorage', { getItem: () => 'https://home.test' }));

// Below 10,000 bytes kilobytes keep one decimal, so 9,949 reads 9.9; from there on they have none.
test.each([
  [999, '999 B'],
  [1_000, '1.0 kB'],
  [9_949, '9.9 kB'],
  [10_000, '10 kB'],
  [1_000_000, '1.0 MB'],
])('%d bytes read %s', (bytes, text) => {
  expect(formatSize(bytes)).toBe(text);
});

// For "/srv/data/x/" the folder label cuts at the final slash, which leaves x in it, while the
// split ignores that slash and takes "x/" as the last segment.
test.each([
  ['/home/ann/notes/plan.md', '~/notes', ['/home/ann/notes/', 'plan.md']],
  ['/Users/ann/plan.md', '~', ['/Users/ann/', 'plan.md']],
  ['/srv/data/x/', '/srv/data/x', ['/srv/data/', 'x/']],
  ['plan.md', '', ['', 'plan.md']],
])('%s is in %s', (path, folder, parts) => {
  expect([folderLabel(path), splitPath(path)]).toEqual([folder, parts]);
});

test.each([
  ['photo', 'image/jpeg; q=1', 'photo.jpg'],
  ['notes.org', 'image/png', 'notes.org'],
  ['', 'video/mp4', 'file.mp4'],
  ['', 'text/plain', 'file'],
])('a download of "%s" as %s is called %s', (name, type, called) => {
  expect(downloadName(name, type)).toBe(called);
});

// The fourth address begins with the whole home address, so comparing prefixes would not be
// enough.
test.each([
  ['https://home.test/media/1?w=2', true],
  ['https://home.test/media/1?sig=abc', false],
  ['https://home.test/media/1?access_token=abc', false],
  ['https://home.test.evil/media/1', false],
  ['https://other.test/media/1', false],
  ['blob:https://home.test/1', false],
])('the credential goes with %s: %s', (url, goes) => {
  expect(needsServerAuth(url)).toBe(goes);
});

test('a failed save gives its reason, or a default message', () => {
  expect([new SaveError('update').message, new SaveError('failed', new Error('disk full')).message]).toEqual([
    'update',
    'disk full',
  ]);
});
