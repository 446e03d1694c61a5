import { AttachKey } from '~/composer/attach/AttachKey';
import { ClipRecorder } from '~/composer/attach/ClipRecorder';
import { canRecordClips } from '~/composer/attach/clipFormat';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import type { Attachments } from './useAttachments';

interface AttachKeysProps {
  attachments: Attachments;
  onClipActive: (active: boolean) => void;
}

/** The paperclip and the voice-clip key of a thread's composer. */
export function AttachKeys({ attachments: { store, setStatus, attachClips }, onClipActive }: AttachKeysProps) {
  const { composer, options } = useThreadRuntime();
  return (
    <>
      <AttachKey blocked={options.attachBlocked} keep={store} onFiles={composer.handle.attach} onStatus={setStatus} />
      {canRecordClips() && !options.attachBlocked && (
        <ClipRecorder keep={store} onFiles={attachClips} onStatus={setStatus} onActive={onClipActive} />
      )}
    </>
  );
}
