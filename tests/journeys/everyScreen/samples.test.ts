import { expect, test } from 'vitest';
import { violations } from '../axe';
import { brokenOrBlank, outOfKeyboardReach, rawTexts, stillLoading, tooWide } from './faults';
import { startStillServer, Walk, walkTimeout } from './Walk';

/** The menu, a sheet and a popover, each by its screen and the test id of its key. */
const overlays = [
  ['/t/release', 'menu-key'],
  ['/t/front-page', 'reply-react'],
  ['/t/tide-api', 'reply-more'],
] as const;

test('every screen fits a small phone, reads well and works without a pointer', walkTimeout, async () => {
  const walk = await Walk.start(await startStillServer());
  const checks = [stillLoading, brokenOrBlank, rawTexts, tooWide, outOfKeyboardReach, violations];
  const faults = await walk.faults(checks);
  for (const [address, key] of overlays) {
    await walk.to(address);
    await walk.press(key);
    faults.push(...(await walk.lastingFaults(`${address}, ${key}`, checks)));
    await walk.page.keyboard.press('Escape');
  }
  expect(faults).toEqual([]);
});
