/*
 * Drives the rendered key and its menu through real DOM events, with a fake native shell that
 * records each call. The single test runs as one sequence: tap, hold, switch triggers, pick a
 * delay. Later expectations build on the calls and stored values of earlier steps.
 */
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { render } from '~/shell/ui/render';

/**
 * Kept between calls, so each change adds to the last. As `allowed` stays false, each trigger that
 * can turn the screen black asks for permission.
 */
const sensors = { near: false, flat: false, shake: false, proximity: false, camera: false, allowed: false };
const shell = installFakeShell({
  Screen: {
    off: { off: true },
    // A call without `on` reads as off, which is what the menu gets when it opens.
    powerBlack: ({ on = false }) => ({ on, allowed: false }),
    sensorBlack: (change: object) => Object.assign(sensors, change),
    displaySettings: {},
  },
});
/**
 * Imported only now, because static imports would run before the fake shell is installed.
 */
const { ScreenOffKey } = await import('./ScreenOffKey');

const find = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`);
const isOn = (id: string) => find(id)?.getAttribute('aria-checked');
/** The calls that turned the screen black. */
const offCalls = () => shell.calls.filter(([name]) => name === 'Screen.off').map(([, request]) => request);

function hold() {
  // Fakes just the timers needed to pass the hold time at once; real ones return before the
  // polling expectations need them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  find('off')?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, isPrimary: true }));
  vi.advanceTimersByTime(510);
  vi.useRealTimers();
  find('off')?.dispatchEvent(new PointerEvent('pointerup', { bubbles: true, isPrimary: true }));
  // The click that follows a hold must not black the screen: the call counts below leave no room
  // for it.
  find('off')?.click();
}

test('a tap turns the screen black with the chosen delay, and a long press opens the options', async () => {
  localStorage.clear();
  await render(
    <MemoryRouter>
      <ScreenOffKey testid="off" />
    </MemoryRouter>,
  );
  find('off')?.click();
  await expect.poll(offCalls).toEqual([{ delay: 0, key: true }]);

  hold();
  await expect.poll(() => isOn('screen-off-0')).toBe('true');
  await expect.poll(() => isOn('screen-off-sensor-flat')).toBe('false');
  // Both rows need a proximity sensor, which the fake phone lacks.
  expect([find('screen-off-sensor-near'), find('screen-off-sensor-ear')]).toEqual([null, null]);
  // Enabling an automatic trigger turns the screen black once, to request its permissions.
  for (const [id, calls] of [
    ['screen-off-power', 2],
    ['screen-off-sensor-flat', 3],
    ['screen-off-sensor-shake', 3],
  ] as const) {
    find(id)?.click();
    await expect.poll(() => isOn(id)).toBe('true');
    await expect.poll(offCalls).toHaveLength(calls);
  }

  find('screen-off-30000')?.click();
  // Permission requests use the stay-black delay and no `key` flag, which sets them apart from
  // presses of the key.
  const asked = { delay: -1 };
  await expect.poll(offCalls).toEqual([{ delay: 0, key: true }, asked, asked, { delay: 30_000, key: true }]);
  await expect.poll(() => find('off')?.textContent).toBe('30s');
  // Picking a delay closes the menu and stores the number as text.
  expect([find('screen-off-0'), localStorage.getItem('mivora.screenOffDelay')]).toEqual([null, '30000']);
  expect(find('off')?.title).toMatch(/^Tap: After 30 s\. Turn the screen off/);
});
