/*
 * Checks that a native screenshot is preferred, that a drawn JPEG replaces one that never answers,
 * and that only the latest shot is kept.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';

const shell = installFakeShell({ PageShot: { capture: { data: btoa('picture') } } });
/**
 * Imported dynamically because a static import would run before the fake shell is installed.
 */
const { pageShotFor, takePageShot } = await import('./pageShot');

afterEach(() => vi.useRealTimers());

test('uses the phone’s native screenshot unless it takes too long', async () => {
  const quick = await takePageShot();
  expect(await (await quick.picture)?.text()).toBe('picture');

  vi.useFakeTimers({ toFake: ['setTimeout'] });
  shell.plugins.PageShot = { capture: () => new Promise(() => {}) };
  const slow = takePageShot();
  vi.advanceTimersByTime(1_500);
  const { id, picture } = await slow;
  expect((await picture)?.type).toBe('image/jpeg');
  expect([pageShotFor(quick.id), pageShotFor(id)?.id]).toEqual([undefined, id]);
});
