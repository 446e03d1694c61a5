/*
 * Puts the two ways of adding files to a thread's composer side by side. Both keys share the draft
 * key, the store function and the status setter; picked files go straight to the composer, while
 * clips go through `attachClips`.
 */
import { AttachKey } from '~/composer/attach/AttachKey';
import { ClipRecorder } from '~/composer/attach/ClipRecorder';
import { canRecordClips } from '~/composer/attach/ClipRecording';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import type { Attachments } from './useAttachments';

interface AttachKeysProps {
  attachments: Attachments;
  onClipActive: (active: boolean) => void;
}

/** The paperclip and the voice-clip key of a thread's composer. */
export function AttachKeys({ attachments: { store, setStatus, attachClips }, onClipActive }: AttachKeysProps) {
  const { composer, options } = useThreadRuntime();
  const target = { draftKey: composer.draftKey, keep: store, onStatus: setStatus };
  // `attachBlocked` is passed on to the paperclip but removes the clip key altogether.
  return (
    <>
      <AttachKey {...target} blocked={options.attachBlocked} onFiles={composer.handle.attach} />
      {canRecordClips() && !options.attachBlocked && (
        <ClipRecorder {...target} onFiles={attachClips} onActive={onClipActive} />
      )}
    </>
  );
}
