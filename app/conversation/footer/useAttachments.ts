import { useEffect, useEffectEvent, useState } from 'react';
import { useAttachStatus } from '~/composer/attach/arrivals';
import { clipStored } from '~/composer/attach/clipUploads';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import { transcribeUpload } from '~/core/api/speech/speech';
import { isPhoneFileRef } from '~/core/cache/phoneFiles';
import { usePageServer } from '~/core/net/pageServer';

export type Attachments = ReturnType<typeof useAttachments>;

/** How files get into a thread's composer, how that went, and what its voice clips say. */
export function useAttachments() {
  const { composer } = useThreadRuntime();
  const { draftKey, files } = composer;
  const status = useAttachStatus(draftKey);
  /** By path: null while the clip is being transcribed, undefined when that failed. */
  const [clipWords, setClipWords] = useState<Record<string, string | null | undefined>>({});
  const server = usePageServer();

  const transcribe = useEffectEvent((path: string) => {
    if (isPhoneFileRef(path) || !files.get().includes(path)) return;
    const show = (words?: string | null) => setClipWords((all) => ({ ...all, [path]: words }));
    show(null);
    transcribeUpload(path, server).then(
      ({ text }) => show(text.trim()),
      () => show(),
    );
  });
  useEffect(() => clipStored.on((path) => transcribe(path)), []);
  return { status, clipWords, target: { draftKey, server } };
}
