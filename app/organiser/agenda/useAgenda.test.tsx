import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { fetchOrgView, setOrgState } from '~/core/api/organiser/org';
import { setLateFailures } from '~/lib/async/lateFailure';
import { leaveAndReturn } from '~/lib/testing/leaveAndReturn';
import { render } from '~/lib/testing/render';
import { MarkDoneToast } from './AgendaItem';
import { agendaKey, useAgenda } from './useAgenda';

vi.mock('~/core/api/organiser/org', async (original) => ({
  ...(await original<typeof import('~/core/api/organiser/org')>()),
  fetchOrgView: vi.fn(),
  setOrgState: vi.fn(),
}));
vi.mock('~/core/net/features/featureHooks', async (original) => ({
  ...(await original<typeof import('~/core/net/features/featureHooks')>()),
  useFeature: () => true,
}));

afterEach(() => vi.useRealTimers());

const task = (title: string, at: number) => ({
  path: 'inbox.org',
  at,
  title,
  state: 'NEXT',
  date: '',
  time: '',
  overdue: false,
  priority: '',
  draft: false,
  session: '',
});
const done = { path: '', at: undefined, repeated: false, next: '', triggered: undefined, trigger: '' };

function Agenda() {
  const { data, marking } = useAgenda();
  return (
    <>
      {data?.due.map((item) => (
        <button key={agendaKey(item)} data-task type="button" onClick={() => marking.markDone(item)}>
          {item.title}
          {item.overdue && ' (overdue)'}
        </button>
      ))}
      <MarkDoneToast of={marking} />
    </>
  );
}

test('a refused tick is told beside a later one that worked, and also after the page was left', async () => {
  const told = vi.fn();
  setLateFailures({ tell: (failure, { tried }) => told(tried, failure.message), retried() {} });
  vi.mocked(fetchOrgView).mockResolvedValue({ items: [task('Boat', 1), task('Sail', 2)] });
  let refuse = (_: Error) => {};
  const held = () => new Promise<never>((_, reject) => (refuse = reject));
  vi.mocked(setOrgState).mockImplementationOnce(held).mockResolvedValueOnce(done).mockImplementationOnce(held);
  const draw = await render(<Agenda />);

  await page.getByRole('button', { name: 'Boat' }).click();
  await page.getByRole('button', { name: 'Sail' }).click();
  await expect.element(page.getByRole('status')).toHaveTextContent('Sail');
  refuse(new Error('The file is locked'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('Boat: The file is locked');
  await page.getByRole('button', { name: 'Dismiss' }).click();
  await expect.element(page.getByRole('button', { name: 'Undo' })).toBeVisible();
  expect(told).not.toHaveBeenCalled();

  await page.getByRole('button', { name: 'Boat' }).click();
  await draw(null);
  refuse(new Error('The file is locked'));
  await expect.poll(() => told.mock.calls).toEqual([['Boat', 'The file is locked']]);
  setLateFailures({ tell() {}, retried() {} });
});

test('what was ticked off stays away while the server still lists it, and Undo brings it back at once', async () => {
  const listed = vi.mocked(fetchOrgView).mockResolvedValue({ items: [task('Oars', 1), task('Rope', 2)] });
  vi.mocked(setOrgState).mockResolvedValue(done);
  const tasks = () => [...document.querySelectorAll('[data-task]')].map(({ textContent }) => textContent);
  const draw = await render(<Agenda />);
  await page.getByRole('button', { name: 'Oars' }).click();
  expect(tasks()).toEqual(['Rope']);

  await draw(null);
  const reads = listed.mock.calls.length;
  await draw(<Agenda />);
  await expect.poll(() => listed.mock.calls.length).toBeGreaterThan(reads);
  expect(tasks()).toEqual(['Rope']);

  // The file has a line more.
  listed.mockResolvedValue({ items: [task('Oars', 1), task('Rope', 3)] });
  await page.getByRole('button', { name: 'Rope' }).click();
  await expect.poll(tasks).toEqual([]);
  await page.getByRole('button', { name: 'Undo' }).click();
  expect(tasks()).toEqual(['Rope']);
});

test('of two tasks that look alike, one is ticked off', async () => {
  vi.mocked(fetchOrgView).mockResolvedValue({ items: [task('Bail', 11), task('Bail', 12)] });
  vi.mocked(setOrgState).mockResolvedValue(done);
  await render(<Agenda />);
  const left = page.getByRole('button', { name: 'Bail' });
  for (const count of [1, 0]) {
    await left.first().click();
    await expect.poll(() => left.elements().length).toBe(count);
  }
});

test('the morning after, the agenda is that of the new day, also while the server can’t be reached', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2030, 0, 5, 22) });
  const on = (date: string, title: string, at: number) => ({ ...task(title, at), date });
  const items = [on('2030-01-05', 'Oars', 1), on('2030-01-06', 'Dentist', 2), on('2030-01-07', 'Sail', 3)];
  vi.mocked(fetchOrgView).mockResolvedValueOnce({ items }).mockRejectedValue(new Error('No network'));
  await render(<Agenda />);
  const shown = () => [...document.querySelectorAll('[data-task]')].map(({ textContent }) => textContent);
  await expect.poll(shown).toEqual(['Oars']);
  leaveAndReturn(() => vi.setSystemTime(new Date(2030, 0, 6, 7)));
  await expect.poll(shown).toEqual(['Oars (overdue)', 'Dentist']);
});
