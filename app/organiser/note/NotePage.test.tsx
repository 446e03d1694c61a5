import { MemoryRouter, Route, Routes, useSearchParams } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { fetchOrgConfig, fetchOrgFile, type OrgEntry, searchOrg } from '~/core/api/organiser/org';
import { ApiError } from '~/core/model/apiError';
import { leaveAndReturn } from '~/lib/testing/leaveAndReturn';
import { AgendaItem } from '~/organiser/agenda/AgendaItem';
import type { AgendaEntry } from '~/organiser/agenda/orgLists';
import { render } from '~/shell/ui/render';
import { NotePage } from './NotePage';

vi.mock('~/core/api/organiser/org', async (original) => ({
  ...(await original<typeof import('~/core/api/organiser/org')>()),
  fetchOrgConfig: vi.fn(),
  fetchOrgFile: vi.fn(),
  searchOrg: vi.fn(),
}));
vi.mock('~/speech/player/LazySpeechControls', () => ({ LazySpeechControls: () => null }));

function Note() {
  const [query] = useSearchParams();
  const at = Number(query.get('at'));
  return <NotePage key={at} path="inbox.org" at={at} server="" />;
}

/** The server has a file with these headings, one on each line. */
function serve(file: string[], state = 'TODO'): void {
  vi.mocked(fetchOrgConfig).mockRejectedValue(new Error('Not set up'));
  vi.mocked(fetchOrgFile).mockImplementation(async (_, at = 0) => {
    const title = file[at - 1];
    if (!title) throw new ApiError('That heading is no longer there.', 409);
    return { title, text: `* ${state} ${title}`, chats: [] };
  });
  vi.mocked(searchOrg).mockResolvedValue({
    items: file.map((title, index) => ({ path: 'inbox.org', at: index + 1, title, state }) as OrgEntry),
  });
}

test.each([2, 3])('a list that is behind leads to its heading, which stood on line %d', async (at) => {
  serve(['Buy rope', 'Mend the sail']);
  const item = { path: 'inbox.org', at, title: 'Buy rope', state: 'TODO', server: '' } as AgendaEntry;
  await render(
    <MemoryRouter>
      <Routes>
        <Route path="/" element={<AgendaItem item={item} when="" onDone={undefined} />} />
        <Route path="/organiser/note" element={<Note />} />
      </Routes>
    </MemoryRouter>,
  );
  await page.getByRole('link').click();
  await expect.element(page.getByRole('heading', { name: 'TODO Buy rope' })).toBeVisible();
});

test('the morning after, a note shows what has become of it', async () => {
  vi.mocked(fetchOrgConfig).mockRejectedValue(new Error('Not set up'));
  vi.mocked(fetchOrgFile).mockResolvedValue({ title: 'List', text: 'Rope', chats: [] });
  await render(
    <MemoryRouter>
      <NotePage path="list.org" at={0} server="" />
    </MemoryRouter>,
  );
  await expect.element(page.getByText('Rope')).toBeVisible();
  vi.mocked(fetchOrgFile).mockResolvedValue({ title: 'List', text: 'Sail', chats: [] });
  leaveAndReturn();
  await expect.element(page.getByText('Sail')).toBeVisible();
});

test('the morning after, it follows a heading that others have moved and changed', async () => {
  serve(['Buy rope', 'Mend the sail']);
  await render(
    <MemoryRouter initialEntries={['/organiser/note?at=1']}>
      <Routes>
        <Route path="/organiser/note" element={<Note />} />
      </Routes>
    </MemoryRouter>,
  );
  await expect.element(page.getByRole('heading', { name: 'TODO Buy rope' })).toBeVisible();
  leaveAndReturn(() => serve(['Mend the sail', 'Buy rope'], 'DONE'));
  await expect.element(page.getByRole('heading', { name: 'DONE Buy rope' })).toBeVisible();
});
