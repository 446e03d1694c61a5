import * as v from 'valibot';
import { isNative, isNotImplemented, registerNativePlugin } from '~/core/device/bridge';
import { pageHook } from '~/core/native/pageHooks';
import { openTab } from '~/core/native/webAddress';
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

interface FilePlugin {
  save(request: SaveRequest): Promise<unknown>;
  open(file: { url: string; name: string; type?: string }): Promise<unknown>;
}

const files = registerNativePlugin<FilePlugin>('FileOpen');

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

/** Opens a file with one of the phone's own apps; false where there is no such way. */
export async function openFileNative(url: string, name: string, type?: string): Promise<boolean> {
  if (!isNative()) return false;
  try {
    await files.open({ url, name, type });
    return true;
  } catch (error) {
    if (isNotImplemented(error)) return false;
    throw error;
  }
}

/** Opens a file with one of the phone's own apps, or in a new tab. Fails with the phone's own reason. */
export async function openFile(url: string, name: string, type?: string): Promise<void> {
  const fake = pageHook('__fakeFileOpen');
  if (fake) await fake({ url, name, type });
  else if (!(await openFileNative(url, name, type))) openTab(url);
}
