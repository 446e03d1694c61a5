import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { fetchOrgConfig, fetchOrgView, type OrgEntry, setOrgState } from '~/core/api/organiser/org';
import { localDay } from '~/lib/time';
import { render } from '~/shell/ui/render';
import { OrganiserPage } from './OrganiserPage';
import { viewChoices } from './viewState';

vi.mock('~/core/api/organiser/org', async (original) => ({
  ...(await original<typeof import('~/core/api/organiser/org')>()),
  fetchOrgView: vi.fn(),
  fetchOrgConfig: vi.fn(),
  setOrgState: vi.fn(),
}));
vi.mock('~/core/net/features/featureHooks', async (original) => ({
  ...(await original<typeof import('~/core/net/features/featureHooks')>()),
  useFeature: () => true,
}));
vi.mock('~/speech/player/LazySpeechControls', () => ({ LazySpeechControls: () => null }));

const today = localDay(new Date());
const task = (title: string, fields: Partial<OrgEntry> = {}): OrgEntry => ({
  path: 'inbox.org',
  at: 1,
  title,
  state: 'NEXT',
  date: today,
  time: '',
  overdue: false,
  priority: '',
  draft: false,
  session: '',
  ...fields,
});

async function open(...items: OrgEntry[]) {
  vi.mocked(fetchOrgConfig).mockRejectedValue(new Error('Not set up'));
  vi.mocked(fetchOrgView).mockResolvedValue({ items });
  await render(
    <MemoryRouter>
      <OrganiserPage />
    </MemoryRouter>,
  );
}

test('who has ticked off everything for today is told so, while the server still lists it', async () => {
  vi.mocked(setOrgState).mockResolvedValue({
    path: '',
    at: 1,
    repeated: false,
    next: '',
    triggered: undefined,
    trigger: '',
  });
  await open(task('Oars'));
  await page.getByRole('checkbox').click();
  await expect.element(page.getByText('Nothing due today.')).toBeVisible();
});

test('what is due and hidden is not called nothing', async () => {
  viewChoices.set((choices) => ({ ...choices, show: ['plain'] }));
  await open(task('Rope', { state: 'WAITING' }), task('Sail', { at: 2, date: '2999-01-01' }));
  await expect.element(page.getByRole('link', { name: 'Sail' })).toBeVisible();
  await expect.element(page.getByText('Nothing due today.')).not.toBeInTheDocument();
});

test('an overdue task says since when', async () => {
  await open(task('Hull', { date: '2020-03-05', overdue: true }));
  await expect.element(page.getByRole('link', { name: 'Hull' })).toHaveTextContent('03-05');
});
