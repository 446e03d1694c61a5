import { fromBase64 } from '~/lib/data/base64';
import { field, filledText } from '~/lib/data/fields';
import { callParsed, registerNativePlugin } from './bridge';

const plugin = registerNativePlugin<{ capture(): Promise<unknown> }>('PageShot');

/** A picture of the page as the phone shows it now; null in a browser. */
export async function capturePage(): Promise<Blob | null> {
  const data = await callParsed(null, field('data', filledText), () => plugin.capture());
  return data ? new Blob([fromBase64(data)], { type: 'image/jpeg' }) : null;
}
