import { expect, test, vi } from 'vitest';
import { fetchOrgFile, type OrgEntry, searchOrg } from '~/core/api/organiser/org';
import { ApiError } from '~/core/model/apiError';
import { findHeading, type SoughtHeading } from './findHeading';

vi.mock('~/core/api/organiser/org', async (original) => ({
  ...(await original<typeof import('~/core/api/organiser/org')>()),
  fetchOrgFile: vi.fn(),
  searchOrg: vi.fn(),
}));

/** Each file by its lines. */
const files: Record<string, string[]> = {
  'inbox.org': ['A line that has come', '* DONE Call Mum', '* TODO Call Mum', '', '* TODO Buy rope', '* TODO Buy rope'],
  'someday.org': ['* TODO Learn to splice', '', '* TODO Buy rope'],
  'projects.org': ['* TODO Move house [2/3]'],
};

const headingAt = (path: string, at: number) => {
  const [, state = '', title = ''] = /^\* (\w+) (.*)/.exec(files[path]?.[at - 1] ?? '') ?? [];
  return { path, at, state, title };
};

const cases: [what: string, sought: Omit<SoughtHeading, 'path'>, place: string | undefined][] = [
  [
    'a new one below a finished one, from a list that is a line behind',
    { at: 2, title: 'Call Mum', state: 'TODO' },
    'inbox.org 3',
  ],
  ['one that is open, whatever its state is by now', { at: 2, title: 'Call Mum' }, 'inbox.org 2'],
  ['one that was moved to another file', { at: 1, title: 'Learn to splice' }, 'someday.org 1'],
  ['the nearest in its own file', { at: 7, title: 'Buy rope', state: 'TODO' }, 'inbox.org 6'],
  ['one of which a step was done, in another file', { at: 9, title: 'Move house [1/3]' }, 'projects.org 1'],
  ['one that has gone', { at: 5, title: 'Sell rope', state: 'TODO' }, undefined],
];

test.each(cases)('finds %s', async (_, sought, place) => {
  vi.mocked(fetchOrgFile).mockImplementation(async (path, at = 0) => {
    const { title } = headingAt(path, at);
    if (!title) throw new ApiError('That heading is no longer there.', 409);
    return { title, text: files[path]?.[at - 1] ?? '', chats: [] };
  });
  const all = Object.entries(files).flatMap(([path, lines]) => lines.map((_, index) => headingAt(path, index + 1)));
  vi.mocked(searchOrg).mockImplementation(async (words) => ({
    items: all.filter(({ title }) => title.includes(words)) as OrgEntry[],
  }));
  const found = await findHeading({ path: 'inbox.org', ...sought }, { server: '' });
  const { path, at } = found?.movedTo ?? { path: 'inbox.org', at: sought.at };
  expect(found && `${path} ${at}`).toBe(place);
});
