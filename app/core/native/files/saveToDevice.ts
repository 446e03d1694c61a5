import * as v from 'valibot';
import { isNative, isNotImplemented, registerNativePlugin } from '~/core/native/bridge';
import { pageHook } from '~/core/native/pageHooks';
import { field, text } from '~/lib/data/fields';

/** A file for the phone's own storage: by its address, or with its content when the page has it. */
interface SaveRequest {
  url: string;
  data?: string;
  name: string;
  kind: string;
  type: string;
  /** The credential, if the file is on the user's server. */
  headers: Record<string, string>;
}

const files = registerNativePlugin<{ save(request: SaveRequest): Promise<unknown> }>('FileOpen');

export const canSaveToDevice = () => pageHook('__fakeMediaSave') !== undefined || isNative();

/** Saves a file and returns its location; null if the shell is too old. Rejects with the phone's reason. */
export async function saveToDevice(request: SaveRequest): Promise<string | null> {
  const save = pageHook('__fakeMediaSave') ?? files.save;
  try {
    return v.parse(field('where', text), await save(request));
  } catch (error) {
    if (isNotImplemented(error)) return null;
    throw error;
  }
}
