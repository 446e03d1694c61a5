import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { render } from '~/shell/ui/render';

const sensors = { near: false, flat: false, shake: false, proximity: false, camera: false, allowed: false };
const shell = installFakeShell({
  Screen: {
    off: { off: true },
    powerBlack: ({ on = false }) => ({ on, allowed: false }),
    sensorBlack: (change: object) => Object.assign(sensors, change),
    displaySettings: {},
  },
});
const { ScreenOffKey } = await import('./ScreenOffKey');

const find = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`);
const settled = () => new Promise((done) => setTimeout(done, 20));
const offCalls = () => shell.calls.splice(0).filter(([name]) => name === 'Screen.off');

async function hold() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  find('off')?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, isPrimary: true }));
  vi.advanceTimersByTime(500);
  vi.useRealTimers();
  find('off')?.dispatchEvent(new PointerEvent('pointerup', { bubbles: true, isPrimary: true }));
  find('off')?.click();
  await settled();
}

test('a tap goes black with the chosen delay, a hold opens what can be chosen', async () => {
  localStorage.clear();
  await render(
    <MemoryRouter>
      <ScreenOffKey className="bars-back bars-screen-off" testid="off" icon="x" />
    </MemoryRouter>,
  );
  find('off')?.click();
  await settled();
  expect(offCalls()).toEqual([['Screen.off', { delay: 0, key: true }]]);

  await hold();
  expect(offCalls()).toEqual([]);
  expect(find('screen-off-0')?.getAttribute('aria-checked')).toBe('true');
  expect([find('screen-off-sensor-near'), find('screen-off-sensor-ear')]).toEqual([null, null]);
  for (const [id, asks] of [
    ['screen-off-power', true],
    ['screen-off-sensor-flat', true],
    ['screen-off-sensor-shake', false],
  ] as const) {
    find(id)?.click();
    await settled();
    expect(find(id)?.getAttribute('aria-checked')).toBe('true');
    expect(offCalls(), id).toEqual(asks ? [['Screen.off', { delay: -1 }]] : []);
  }

  find('screen-off-30000')?.click();
  await settled();
  expect(offCalls()).toEqual([['Screen.off', { delay: 30_000, key: true }]]);
  expect([find('screen-off-0'), localStorage.getItem('mivora.screenOffDelay')]).toEqual([null, '30000']);
  expect(find('off')?.textContent).toBe('x30s');
  expect(find('off')?.title).toMatch(/^Tap: After 30 s\. Turn the screen off/);
});
