import { useEffect } from 'react';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import type { ThreadSheetProps } from '~/conversation/thread/page/ThreadSheets';
import { useServerRestart } from '~/core/sessions/states/states';
import { RestartSheet } from '~/sessions/overview/RestartSheet';

/** Shows what a restart waits for. It closes when the restart is over, so that the next one does not reopen it. */
export default function RestartHost({ onClose }: ThreadSheetProps<'restart'>) {
  const { session } = useThreadPage();
  const restart = useServerRestart();
  useEffect(() => {
    if (!restart) onClose();
  }, [restart, onClose]);
  return restart && <RestartSheet restart={restart} here={session} onClose={onClose} />;
}
