import { BackgroundTasksStrip } from '~/conversation/thread/page/lazyPageParts';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { useTaskStopEnabled } from '~/core/net/features/featureHooks';
import { isRoom } from '~/core/sessions/rowKinds';
import { useThreadBackground } from './useThreadBackground';

/** The page's background tasks, where its server can stop them. */
export function ThreadTasks() {
  const { session, row, state, sealed } = useThreadPage();
  const background = useThreadBackground();
  const shown = useTaskStopEnabled() && state === 'working' && !sealed && !isRoom(row);
  return shown && background && <BackgroundTasksStrip session={session} background={background} />;
}
