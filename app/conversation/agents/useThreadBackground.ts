import { useLiveField, useThreadPage } from '~/conversation/thread/page/pageContext';
import type { BackgroundWork } from '~/core/sessions/reads/listAnswers';
import { useBackgroundWork } from '~/core/sessions/states/states';

/** What runs in the background of the page's thread: from its stream while that has a state, else from the poll. */
export function useThreadBackground(): BackgroundWork | null {
  const state = useLiveField('state');
  const streamed = useLiveField('background');
  const polled = useBackgroundWork(useThreadPage().session);
  return state && state !== 'ended' ? streamed : (polled ?? null);
}
