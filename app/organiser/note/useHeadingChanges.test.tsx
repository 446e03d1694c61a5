import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setOrgDate, setOrgState } from '~/core/api/organiser/org';
import { currentServerBase } from '~/core/servers/serverBase';
import { render } from '~/lib/testing/render';
import { agendaView, changes, type ListedEntry } from '~/organiser/agenda/orgLists';
import { readHeading } from './noteHeading';
import { allOrgStates, defaultOrgConfig } from './orgConfig';
import { type HeadingChanges, useHeadingChanges } from './useHeadingChanges';

vi.mock('~/core/api/organiser/org', async (original) => ({
  ...(await original<typeof import('~/core/api/organiser/org')>()),
  setOrgState: vi.fn(),
  setOrgDate: vi.fn(),
}));

interface NoteProps {
  text: string;
  change: (changes: HeadingChanges) => Promise<boolean>;
}

function Note({ text, change }: NoteProps) {
  const heading = readHeading(text, '', allOrgStates(defaultOrgConfig));
  const changes = useHeadingChanges({ path: 'inbox.org', at: 1 }, heading, defaultOrgConfig, () => {});
  return (
    <main>
      <button type="button" onClick={() => change(changes)}>
        Change
      </button>
      <p>{changes.action.note}</p>
    </main>
  );
}

const setDone = (changes: HeadingChanges) => changes.setState('DONE');
const schedule = (changes: HeadingChanges) => changes.setDate('scheduled', '2026-03-11', '10:00');

test.each([
  ['a repeating task keeps its time', 'SCHEDULED: <2026-03-04 Wed 09:00 +1w>', '09:00', setDone, '2026-03-11 09:00'],
  ['so does one that is only due', 'DEADLINE: <2026-03-04 Wed 09:00 +1w>', '09:00', setDone, '2026-03-11 09:00'],
  ['what had no date is there', '', undefined, schedule, '2026-03-11 10:00'],
])('an agenda that is behind has a heading on its new day: %s', async (title, planning, time, change, shown) => {
  vi.mocked(setOrgState).mockResolvedValue({
    path: '',
    at: 1,
    repeated: true,
    next: '2026-03-11',
    trigger: '',
  } as never);
  vi.mocked(setOrgDate).mockResolvedValue({ path: '', at: 1 });
  await render(
    <MemoryRouter>
      <Note text={`* TODO ${title}\n${planning}`} change={change} />
    </MemoryRouter>,
  );
  await page.getByRole('button').click();
  await expect.poll(() => document.querySelector('p')?.textContent).not.toBe('');
  const behind = time
    ? [{ path: 'inbox.org', at: 1, title, state: 'TODO', date: '2026-03-04', time } as ListedEntry]
    : [];
  const listed = changes.over(agendaView, currentServerBase(), behind).filter((item) => item.title === title);
  expect(listed.map((item) => `${item.title} ${item.date} ${item.time}`)).toEqual([`${title} ${shown}`]);
});
