import { expect, test, vi } from 'vitest';
import { listenDoc } from '~/core/api/organiser/org';
import { render } from '~/lib/testing/render';
import { idleOrgListen } from './OrgListenStore';
import { readAloud } from './readAloud';
import { useTextRead } from './useTextRead';

vi.mock('~/core/api/organiser/org', async (original) => ({
  ...(await original<typeof import('~/core/api/organiser/org')>()),
  listenDoc: vi.fn(),
}));

const Doc = ({ text }: { text: string }) => <p>{useTextRead('doc:a.md', text, true)}</p>;
const shown = () => document.querySelector('p')?.textContent;

test('a reading that begins outside of the document’s page is of its text as it is by then', async () => {
  vi.mocked(listenDoc).mockResolvedValue({ ...idleOrgListen, state: 'playing' });
  const draw = await render(<Doc text="Before" />);
  await draw(<Doc text="After" />);
  expect(shown()).toBe('Before');
  await draw(null);
  await readAloud('a.md', '');
  await draw(<Doc text="After" />);
  expect(shown()).toBe('After');
});
