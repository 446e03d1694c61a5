/*
 * Renders six entries in a real browser page to check the dates, the folding and the links to
 * conversations.
 */
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { keepRows } from '~/core/sessions/rows/rowStore';
import { render } from '~/shell/ui/render';
import { NewsList } from './NewsList';

test('folds away all but five entries, and links only to conversations that this device knows', async () => {
  // The row has to be kept before the render, since the link takes its title from it.
  keepRows([{ session: 'known', title: 'Tides' }]);
  const onOpen = vi.fn();
  const news = [
    { id: '2026-11-22-0900-first', items: ['First'], from: 'known' },
    { id: 'undated', items: ['Second'], from: 'unknown' },
    ...[4, 3, 2, 1].map((day) => ({ id: `2026-10-0${day}`, items: [`Day ${day}`] })),
  ];
  await render(
    <MemoryRouter>
      <NewsList news={news} onOpen={onOpen} />
    </MemoryRouter>,
  );
  // Only the day and the year are matched, which leaves the wording of the month to the locale.
  await expect.element(page.getByRole('heading').first()).toHaveTextContent(/22.*2026/);
  await expect.element(page.getByRole('heading', { name: 'undated' })).toBeVisible();
  await expect.element(page.getByTestId('news-earlier')).toHaveTextContent(/^Earlier \(1\).*Day 1$/);
  await expect.element(page.getByText('Day 1')).not.toBeVisible();
  // The locator must match exactly one element, so this also proves that the unknown conversation
  // got no link.
  await expect.element(page.getByRole('link')).toHaveAttribute('href', '/t/known');
  await page.getByText('From: Tides').click();
  expect(onOpen).toHaveBeenCalledOnce();
});
