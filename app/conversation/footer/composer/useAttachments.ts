import { useState } from 'react';
import { storeFile, useAttachStatus } from '~/composer/attach/incoming';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { transcribeUpload } from '~/core/api/speech/speech';
import { threadServer } from '~/core/net/routing/threadServers';
import { isPhoneFileRef } from '~/core/phone/files';

export type Attachments = ReturnType<typeof useAttachments>;

/** How files get into a thread's composer: where they are stored, how that went, and what its voice clips say. */
export function useAttachments() {
  const { composer, options } = useThreadRuntime();
  const [status, setStatus] = useAttachStatus(composer.draftKey);
  /** By path: null while the clip is being transcribed, undefined when that failed. */
  const [clipWords, setClipWords] = useState<Record<string, string | null | undefined>>({});

  // Looked up on use, because a thread can move to another server while it is open.
  const server = () => options.server ?? threadServer(composer.draftKey);
  const store = (file: File) => storeFile(file, { keep: options.keepFile, server: server() });

  const transcribe = (path: string) => {
    const show = (words?: string | null) => setClipWords((all) => ({ ...all, [path]: words }));
    show(null);
    transcribeUpload(path, server()).then(
      ({ text }) => show(text.trim()),
      () => show(),
    );
  };
  const attachClips = (paths: string[]) => {
    composer.handle.attach(paths);
    for (const path of paths) if (!isPhoneFileRef(path)) transcribe(path);
  };
  return { status, setStatus, clipWords, server, store, attachClips };
}
