/*
 * Checks that the bars leave the automatic black screen alone when `isBubble` is true, which their
 * module reads once on loading; the later immersive call proves that calls are recorded.
 */
import { expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';

vi.mock('~/shell/bubble/bubble', () => ({ isBubble: () => true }));
const shell = installFakeShell({ Screen: { autoBlack: {}, immersive: {} } });
const { setImmersive } = await import('~/core/native/screen');
const { startBars } = await import('./bars');

test('a bubble leaves the phone’s automatic black screen as the app has set it', async () => {
  startBars()();
  setImmersive(true);
  await expect.poll(() => shell.calls.map(([method]) => method)).toEqual(['Screen.immersive']);
});
