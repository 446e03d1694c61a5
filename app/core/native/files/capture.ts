/*
 * Gets scanned text, camera files and page pictures from the phone's plugins. Scanning and the
 * camera prefer a hook set on the page over the plugin, then check the answer's form and turn a
 * cancellation into null; their failures reach the caller. The page picture has no hook and goes
 * through `callParsed` with null as its neutral answer.
 */
import * as v from 'valibot';
import { callParsed, deviceFileUrl, hasPlugin, registerNativePlugin } from '~/core/device/bridge';
import { pageHook } from '~/core/native/pageHooks';
import { fromBase64 } from '~/lib/data/base64';
import { field, filledText, flag, text } from '~/lib/data/fields';

const scanner = registerNativePlugin<{ scan(): Promise<unknown> }>('QrScan');
const scanned = v.object({ cancelled: flag, text });

export const canScanQr = () => pageHook('__fakeScan') !== undefined || hasPlugin('QrScan');

/** Scans a QR code; null if the user cancelled. */
export async function scanQr(): Promise<string | null> {
  const answer = v.parse(scanned, await (pageHook('__fakeScan') ?? scanner.scan)());
  return answer.cancelled ? null : answer.text;
}

type CaptureKind = 'photo' | 'video';

const camera = registerNativePlugin<{ capture(request: { kind: CaptureKind }): Promise<unknown> }>('CameraCapture');
/**
 * The `cancelled` key alone tells the two forms apart, because `v.object` drops keys it doesn't
 * list: `{ cancelled: false, path: '/a.jpg' }` fails the first form and leaves the second without
 * `cancelled`. An answer that fits neither makes the parse throw.
 */
const captured = v.union([
  v.object({ cancelled: v.literal(true) }),
  v.object({ path: v.string(), name: text, mime: text }),
]);

export const canUseCamera = () => pageHook('__fakeCameraCapture') !== undefined || hasPlugin('CameraCapture');

/** Takes a photo or video; null if the user cancelled. */
export async function captureFromCamera(kind: CaptureKind): Promise<File | null> {
  const fake = pageHook('__fakeCameraCapture');
  const answer = v.parse(captured, await (fake ?? camera.capture)({ kind }));
  if ('cancelled' in answer) return null;
  const { path, name, mime } = answer;
  // A hook's path is fetched as it stands, while the plugin's is a device path that the page can
  // only read once converted.
  const file = await fetch(fake ? path : deviceFileUrl(path));
  // `fetch` resolves on an HTTP error too, and without this check the error's body would become
  // the photo.
  if (!file.ok) throw new Error(`could not read ${name} (${file.status})`);
  return new File([await file.blob()], name, { type: mime });
}

const plugin = registerNativePlugin<{ capture(): Promise<unknown> }>('PageShot');

/** A picture of the page as the phone shows it now; null in a browser. */
export async function capturePage(): Promise<Blob | null> {
  const data = await callParsed(null, field('data', filledText), () => plugin.capture());
  return data ? new Blob([fromBase64(data)], { type: 'image/jpeg' }) : null;
}
