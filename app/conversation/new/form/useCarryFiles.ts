import { useEffect, useRef } from 'react';
import type { AttachStatus } from '~/composer/attach/attachTarget';
import type { Composer } from '~/composer/useComposer';
import { fetchUpload, uploadFile } from '~/core/api/files/uploads';
import { errorText } from '~/core/net/apiError';
import { baseName } from '~/core/thread/sharedFiles';
import { translate } from '~/i18n/runtime';

/**
 * An attached file's path means something only to the server that holds it. The returned function copies the files to
 * another server, and resolves to whether the chat can move there. After a failure the draft is as it was.
 */
export function useCarryFiles(
  { files, handle }: Composer,
  from: string | null,
  showStatus: (status: AttachStatus | null) => void,
) {
  const running = useRef<AbortController>(null);
  useEffect(() => () => running.current?.abort(), []);

  const carry = async (to: string | null, signal: AbortSignal) => {
    const copies = new Map<string, string>();
    // The user may attach or remove files meanwhile.
    const next = () => files.get().find((path) => !copies.has(path));
    for (let path = next(); path; path = next()) {
      const name = baseName(path);
      showStatus({ text: translate('composer.sendingFile', { name }) });
      const bytes = await fetchUpload(path, signal, from);
      copies.set(path, (await uploadFile(new File([bytes], name), to)).path);
      signal.throwIfAborted();
    }
    if (copies.size) handle.attach(handle.takeFiles().flatMap((path) => copies.get(path) ?? []));
  };

  return (to: string | null): Promise<boolean> => {
    running.current?.abort();
    running.current = new AbortController();
    const { signal } = running.current;
    return carry(to, signal).then(
      () => true,
      (error) => {
        if (!signal.aborted) showStatus({ text: errorText(error), failed: true });
        return false;
      },
    );
  };
}
