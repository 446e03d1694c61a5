import { isNative } from '~/core/native/bridge';
import { useLoad } from '~/lib/async/useLoad';

async function findCamera(): Promise<boolean> {
  // A desktop browser ignores a file chooser's request for the camera, so its webcam doesn't count.
  if (!isNative() && !matchMedia('(pointer: coarse)').matches) return false;
  const devices = await navigator.mediaDevices.enumerateDevices();
  return devices.some(({ kind }) => kind === 'videoinput');
}

let answer: Promise<boolean> | undefined;

/** Whether this is a phone or tablet with a camera. It is checked once per page. */
function hasCamera(): Promise<boolean> {
  answer ??= findCamera().catch(() => false);
  return answer;
}

/** False until the check has answered. */
export const useHasCamera = (): boolean => useLoad('camera', hasCamera).data ?? false;
