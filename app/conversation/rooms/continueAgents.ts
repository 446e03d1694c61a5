import { useThreadPage } from '~/conversation/context/pageContext';
import { useFeatures } from '~/core/net/features/featureHooks';

/** The agents that the page's thread can be copied into. A thread from another machine can also keep its own. */
export function useContinueAgents(): string[] {
  const { agent, row } = useThreadPage();
  const targets = useFeatures()?.convert_targets ?? [];
  const others = targets.filter((target) => target !== agent);
  return row?.frozen?.host && agent && targets.length > 0 ? [agent, ...others] : others;
}
