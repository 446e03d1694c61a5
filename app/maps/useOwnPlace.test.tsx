/*
 * Drives `useOwnPlace` through a one-button component, with geolocation, the permission query and
 * the page's visibility replaced by fakes. The fakes keep the running watches in a map, so the
 * test can count them and send them a position or an error. One long sequence then goes from no
 * watch through found, lost and retried positions to hiding, showing and unmounting, and each step
 * relies on the state the one before it left.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from '~/lib/testing/render';
import { useOwnPlace } from './useOwnPlace';

afterEach(() => vi.restoreAllMocks());

/**
 * A position wins over the search state, so `looking` or `failed` shows only while there is no
 * position.
 */
function Probe() {
  const { position, search, locate } = useOwnPlace();
  return (
    <button type="button" onClick={locate}>
      {position ? `at ${position.lat}` : (search ?? 'nowhere')}
    </button>
  );
}

test('the position is watched after a press, and only while the page shows; one that is lost can be looked for again', async () => {
  const watches = new Map<number, { tell: PositionCallback; fail?: PositionErrorCallback | null }>();
  let last = 0;
  // The rejected query makes the hook take the permission as not given, so mounting starts no
  // watch and the count stays 0 until the press.
  vi.spyOn(navigator.permissions, 'query').mockRejectedValue(new TypeError('unknown'));
  vi.spyOn(navigator.geolocation, 'watchPosition').mockImplementation((tell, fail) => {
    last += 1;
    watches.set(last, { tell, fail });
    return last;
  });
  vi.spyOn(navigator.geolocation, 'clearWatch').mockImplementation((id) => void watches.delete(id));
  const tell = () => {
    const coords = { latitude: 60, longitude: 5, accuracy: 40, speed: null };
    for (const watch of watches.values()) watch.tell({ coords } as GeolocationPosition);
  };
  const lose = () => {
    // Code 2 is not `PERMISSION_DENIED`, so the hook says `failed` instead of `refused` and keeps
    // its watch, which the next `tell` needs.
    const error = { code: 2, PERMISSION_DENIED: 1 } as GeolocationPositionError;
    for (const watch of watches.values()) watch.fail?.(error);
  };
  const visibility = vi.spyOn(document, 'visibilityState', 'get');
  const turn = (state: DocumentVisibilityState) => {
    visibility.mockReturnValue(state);
    document.dispatchEvent(new Event('visibilitychange'));
  };

  const show = await render(<Probe />);
  const key = document.querySelector('button');
  expect(watches.size).toBe(0);
  key?.click();
  await expect.poll(() => watches.size).toBe(1);
  tell();
  await expect.poll(() => key?.textContent).toBe('at 60');
  lose();
  await expect.poll(() => key?.textContent).toBe('nowhere');
  key?.click();
  await expect.poll(() => key?.textContent).toBe('looking');
  lose();
  await expect.poll(() => key?.textContent).toBe('failed');
  tell();
  await expect.poll(() => key?.textContent).toBe('at 60');

  turn('hidden');
  await expect.poll(() => watches.size).toBe(0);
  await expect.poll(() => key?.textContent).toBe('nowhere');
  turn('visible');
  // The hook remembers that a watch was wanted, so showing the page again starts one without a
  // press.
  await expect.poll(() => watches.size).toBe(1);
  await show(null);
  expect(watches.size).toBe(0);
});
