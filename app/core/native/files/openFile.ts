import { isNative, isNotImplemented, registerNativePlugin } from '~/core/native/bridge';
import { pageHook } from '~/core/native/pageHooks';
import { openTab } from '~/core/native/webAddress';

interface FileOpen {
  open(file: { url: string; name: string; type?: string }): Promise<unknown>;
}

const files = registerNativePlugin<FileOpen>('FileOpen');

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
