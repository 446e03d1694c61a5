/*
 * Exercises the native wrappers and link functions with no phone shell around the page, where they
 * must use the browser's own means or give a neutral answer. Browser APIs are replaced by spies,
 * and the assertions read what reached them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { buzz } from './haptics';
import { openExternal, openLink } from './links';
import { setNavCard } from './phoneLocation';
import { listAudioDevices } from './speech/audioDevices';
import { songAction } from './speech/song';
import { speechStatus } from './speech/speech';
import { onNoticeTap } from './surfaces/header';

afterEach(() => vi.useRealTimers());

test('native wrappers return fallbacks in a browser', async () => {
  const vibrated = vi.spyOn(navigator, 'vibrate').mockReturnValue(true);
  // `vibrate` stays silent while `hasBeenActive` is false, so the same `buzz` is made before and
  // after this switch flips.
  const activation = vi.spyOn(navigator.userActivation, 'hasBeenActive', 'get').mockReturnValue(false);
  buzz('reply');
  expect(vibrated).not.toHaveBeenCalled();
  activation.mockReturnValue(true);
  buzz('reply');
  expect(vibrated).toHaveBeenCalledWith([40, 90, 40]);
  // Subscribing and unsubscribing at once only has to get through without throwing.
  onNoticeTap(() => {})();
  setNavCard(null);
  expect(await speechStatus()).toBeNull();
  expect(await songAction('keep')).toEqual({ ok: false, error: 'not on the phone' });
});

test('an app link’s fallback opens only if the user is still on the page', async () => {
  vi.useFakeTimers();
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  // The fallback also needs `document.hasFocus()`. Holding it at true leaves the blur event as the
  // only difference between the two `openLink` calls.
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  openLink('film://7', 'https://example.test');
  window.dispatchEvent(new Event('blur'));
  await vi.advanceTimersByTimeAsync(1_500);
  expect(opened.mock.calls).toEqual([['film://7', '_self']]);
  openLink('film://7', 'https://example.test');
  await vi.advanceTimersByTimeAsync(1_500);
  expect(opened).toHaveBeenLastCalledWith('https://example.test', '_blank', 'noopener,noreferrer');
  opened.mockClear();
  await openExternal('javascript:alert(1)');
  expect(opened).not.toHaveBeenCalled();
});

test('microphones without a name are counted, without the system’s own entries', async () => {
  const device = (deviceId: string, label = '', kind = 'audioinput') => ({ deviceId, label, kind }) as MediaDeviceInfo;
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue([
    device('default'),
    device('a'),
    device('b', 'Desk'),
    device('', 'Hidden'),
    device('c'),
    device('d', '', 'audiooutput'),
  ]);
  // Named devices use up a number too: of the three that remain, `b` is second, so `c` becomes Mic
  // 3 and not Mic 2.
  expect(await listAudioDevices('mic')).toEqual([
    { id: 'a', label: 'Mic 1' },
    { id: 'b', label: 'Desk' },
    { id: 'c', label: 'Mic 3' },
  ]);
});
