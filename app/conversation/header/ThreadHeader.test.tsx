/*
 * Browser tests that render a whole thread page and check the header by what is visible: where the
 * git state moves as the section bar comes and goes, and how badges share the title's line.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { showThreadPage } from '~/conversation/page/testThreadPage';
import { changeBars, showBars } from '~/shell/bars/bars';
import { unfoldByScroll } from '~/shell/bars/foldOnScroll';
import { threadHeaderOpen } from './useHeaderState';

const sectionBar = page.getByTestId('thread-section-bar');
const toggle = page.getByTestId('labels-toggle');

test('peeking while the bars are hidden, and folding by scrolling, leave the stored preference alone', async () => {
  // Registered first, so the bars come back for later tests even if an assertion below fails.
  onTestFinished(showBars);
  await showThreadPage({ title: 'Tides', git: { branch: 'main', changed: 2 } });
  await expect.element(page.getByTestId('section-git')).toBeVisible();
  // The git state has one place at a time: the section bar while it shows, the status line
  // otherwise.
  expect(page.getByTestId('status-git').query()).toBeNull();

  changeBars({ hiddenByScroll: true });
  await expect.element(sectionBar).not.toBeInTheDocument();
  await toggle.click();
  await expect.element(sectionBar).toBeVisible();

  unfoldByScroll();
  await expect.element(sectionBar).not.toBeInTheDocument();
  await expect.element(page.getByTestId('status-git')).toHaveTextContent('main ±2');
  // It is hidden while the composer is folded.
  await expect.element(page.getByTestId('status-git')).not.toBeVisible();
  await page.getByRole('textbox').click();
  await expect.element(page.getByTestId('status-git')).toBeVisible();
  // Neither the peek nor the scrolling may have written to the stored choice.
  expect(threadHeaderOpen.get()).toBe(true);
});

test('badges share the title’s line only as far as there is room', async () => {
  await page.viewport(390, 800);
  // 59,500 of 100,000 is 59.5 percent, which the badge rounds to 60.
  const { emit } = await showThreadPage({ title: 'Tides', context: { used: 59_500, window: 100_000 } });
  const onTitleLine = () => document.querySelector('.title-extras')?.textContent;
  await expect.poll(onTitleLine).toBe('waiting60% context');
  // A longer title leaves less room, so the last badge has to give way.
  emit('title', { title: 'Tide tables for Bergen' });
  await expect.poll(onTitleLine).toBe('waiting');

  await page.getByTestId('context-meter').click();
  await expect.element(page.getByText('Compact now')).toBeVisible();
  // At 60 percent compacting is on offer, but the full threshold is not reached.
  expect(page.getByText('Continue in a new chat').query()).toBeNull();
});
