/*
 * Checks the parts of sharing that need no page: which shared item counts as a web page, what is
 * left once files are taken out, who makes the document, and how sizes are written. The calls of
 * `makeDocument` are passed in, so plain functions play both the server and the phone.
 */
import { expect, test } from 'vitest';
import { ApiError } from '~/core/model/apiError';
import type { SharedItem } from '~/core/native/files/shareIn';
import { makeDocument } from './makeDocument';
import { sharedPage, sizeText, withoutFiles } from './sharedItems';

const link = 'https://www.a.test/tide';
const item = (change: Partial<SharedItem>): SharedItem => ({
  text: '',
  subject: '',
  quote: false,
  from: '',
  link: '',
  files: [],
  failed: 0,
  ...change,
});

// An address counts only if nothing but the title stands beside it. "Tide", a line break and the
// link leave the link once the subject is cut out; "Look:" stays and spoils it, as does the space
// between two links.
test.each<[Partial<SharedItem>, ReturnType<typeof sharedPage>]>([
  [{ text: link }, { link, title: '' }],
  [
    { text: link, subject: 'Tide' },
    { link, title: 'Tide' },
  ],
  [
    { text: `Tide\n${link}`, subject: 'Tide' },
    { link, title: 'Tide' },
  ],
  [
    { text: link, subject: link },
    { link, title: '' },
  ],
  [{ text: `Look: ${link}`, subject: 'Tide' }, undefined],
  [{ text: `${link} ${link}` }, undefined],
  [{ text: link, quote: true }, undefined],
  [{ text: 'Tide', subject: 'Tide' }, undefined],
])('the page that %j shares', (change, page) => {
  expect(sharedPage([item(change)])).toEqual(page);
});

// Without its file the screenshot has only a subject, so the whole item goes. The photo keeps "At
// sea" and an empty file list.
test('the title of a screenshot goes with it, but words that came with a photo stay', () => {
  const files = [{ path: '/a.png', name: 'a.png', mime: '', size: 0 }];
  const photo = item({ subject: 'Photo', text: 'At sea', files });
  expect(withoutFiles([item({ subject: 'Screenshot', files }), photo], ['/a.png'])).toEqual([{ ...photo, files: [] }]);
});

type Source = Parameters<typeof makeDocument>[0];
const [ok, byPhone] = ['the server', 'the phone'];
const needsSignIn = /^a\.test shows its pages only to people signed in/;

// The numbers are the statuses of `readText` and `readPage`. With `second`, only 422 or 502 from
// the first brings in the phone, so 500 ends the attempt after one step.
test.each<[string, Partial<Source>, text: number, page: number, steps: string[], end: string | RegExp]>([
  ['a text', { isLink: false, onPhone: 'never' }, 200, 200, ['preparingReading'], ok],
  ['a link', {}, 200, 200, ['fetchingPage'], ok],
  ['no phone to help', { onPhone: 'never' }, 502, 200, ['fetchingPage'], /^refused 502$/],
  ['a server that fails', {}, 500, 200, ['fetchingPage'], /^refused 500$/],
  ['a page it can’t fetch', {}, 502, 200, ['fetchingPage', 'readingOnPhone', 'preparingReading'], byPhone],
  ['a site that is signed in to', { onPhone: 'first' }, 500, 200, ['readingOnPhone', 'preparingReading'], byPhone],
  ['one that isn’t', {}, 422, 422, ['fetchingPage', 'readingOnPhone', 'preparingReading'], needsSignIn],
  ['a page it can’t read', { onPhone: 'first' }, 500, 502, ['readingOnPhone', 'preparingReading'], /^refused 502$/],
])('a document of %s', async (_, change, textStatus, pageStatus, steps, end) => {
  const answer = (status: number, doc: string) =>
    status === 200 ? Promise.resolve({ doc }) : Promise.reject(new ApiError(`refused ${status}`, status));
  const said: string[] = [];
  const made = makeDocument(
    { text: link, title: '', isLink: true, onPhone: 'second', ...change },
    {
      readText: () => answer(textStatus, ok),
      readPage: () => answer(pageStatus, byPhone),
      loadPage: async () => ({}),
      say: (status) => said.push(status.replace('share.', '')),
    },
  );
  // A rejection becomes its message, so one assertion covers both endings.
  await expect(made.catch(({ message }: Error) => message)).resolves.toEqual(
    typeof end === 'string' ? end : expect.stringMatching(end),
  );
  expect(said).toEqual(steps);
});

test('the size of a file', () => {
  const mega = 1_024 ** 2;
  // The values sit on either side of each limit. One byte below a megabyte is 1023.999 KB, which
  // rounds to 1024 KB, and the decimal goes from 10 MB on.
  const sizes = [0, 1_023, 1_024, mega - 1, mega, 9.5 * mega, 10 * mega, 2_048 * mega];
  expect(sizes.map(sizeText)).toEqual(['', '1023 B', '1 KB', '1024 KB', '1.0 MB', '9.5 MB', '10 MB', '2048 MB']);
});
