import { useEffect } from 'react';
import { useStore } from '~/lib/store';
import { Toast } from '~/shell/ui/feedback/Toast';
import { Note } from '~/shell/ui/Note';
import { usePlayer, usePlayerState } from './MusicPlayer';

/** Why something that the user did failed. It floats, since the key that was pressed may be far down a list. */
export function FailureToast() {
  const player = usePlayer();
  const failure = usePlayerState((state) => state.failure);
  const isInSheet = useStore(player.failureNotes) > 0;
  if (!failure || isInSheet) return null;
  return (
    <Toast floating failed testId="media-error" onDismiss={player.forgetFailure}>
      {failure}
    </Toast>
  );
}

/** Why the player failed, as a line of a sheet: the toast would cover its keys. */
export function FailureNote() {
  const { failureNotes } = usePlayer();
  const failure = usePlayerState((state) => state.failure);
  useEffect(() => {
    failureNotes.set((count) => count + 1);
    return () => failureNotes.set((count) => count - 1);
  }, [failureNotes]);
  if (!failure) return null;
  return (
    <Note failed testId="media-error">
      {failure}
    </Note>
  );
}
