import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { captureToOrg } from '~/core/api/organiser/org';
import { render } from '~/shell/ui/render';
import { CaptureBox } from './CaptureBox';

vi.mock('~/core/api/organiser/org', async (original) => ({
  ...(await original<typeof import('~/core/api/organiser/org')>()),
  captureToOrg: vi.fn(),
}));

test('a refused to-do comes back as a to-do, although a note was to be next', async () => {
  let refuse = (_: Error) => {};
  vi.mocked(captureToOrg).mockImplementationOnce(() => new Promise((_, reject) => (refuse = reject)));
  await render(<CaptureBox onCaptured={() => {}} />);
  const box = page.getByRole('textbox');
  await box.fill('Call the harbour office');
  await page.getByRole('button', { name: 'Capture' }).click();
  await expect.element(box).toHaveValue('');
  await page.getByRole('button', { name: 'Note' }).click();
  refuse(new Error('The file is locked'));
  await expect.element(box).toHaveValue('Call the harbour office');
  await expect.element(page.getByRole('button', { name: 'To-do' })).toHaveAttribute('aria-pressed', 'true');
});
