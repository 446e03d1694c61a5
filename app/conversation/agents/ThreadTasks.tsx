import { LazyBackgroundTasksStrip } from '~/conversation/context/lazyPageParts';
import { useLiveField, useThreadPage } from '~/conversation/context/pageContext';
import { useFeature } from '~/core/net/features/featureHooks';
import type { BackgroundWork } from '~/core/sessions/reads/listAnswers';
import { useBackgroundWork } from '~/core/sessions/reads/states';
import { isRoom } from '~/core/sessions/rows/rowKinds';

/** The page's background tasks, where its server can stop them. */
export function ThreadTasks() {
  const { session, row, state, sealed } = useThreadPage();
  const background = useThreadBackground();
  const canStop = useFeature('task_stop');
  const shown = canStop && state === 'working' && !sealed && !isRoom(row);
  return shown && background && <LazyBackgroundTasksStrip session={session} background={background} />;
}

/** What runs in the background of the page's thread: from its stream while that has a state, else from the poll. */
export function useThreadBackground(): BackgroundWork | null {
  const state = useLiveField('state');
  const streamed = useLiveField('background');
  const polled = useBackgroundWork(useThreadPage().session);
  return state && state !== 'ended' ? streamed : (polled ?? null);
}
