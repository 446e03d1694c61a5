import { useEffect } from 'react';
import { useFlagsFor } from '~/core/net/features/featureHooks';
import { useStore } from '~/lib/store';
import { useMusic } from '~/media/player/usePlayer';
import { useMediaPage, usePracticeCatalog } from './mediaContext';
import type { TabAvailability } from './tabNames';

/** Whether the server that provides a feature offers it; undefined until that server has answered. */
function useKnownFlag(flag: 'speech_recent' | 'watch'): boolean | undefined {
  const flags = useFlagsFor(flag);
  return flags === undefined ? undefined : flags?.[flag] === true;
}

/** The tab to show, and which tabs there are. The chosen tab stays until it is known that the server lacks it. */
export function useShownTab() {
  const page = useMediaPage();
  const chosen = useStore(page.state, ({ tab }) => tab);
  const { list, absent } = usePracticeCatalog();
  const chats = useKnownFlag('speech_recent');
  const watch = useKnownFlag('watch');
  const hasMusic = useMusic(() => true) ?? false;
  const catalogKnown = list !== undefined || absent;
  const available: TabAvailability = { chats, watch, practice: catalogKnown ? !absent : undefined };

  const isMissing = hasMusic && catalogKnown && chats !== undefined && available[chosen] === false;
  useEffect(() => {
    if (isMissing) page.showNow();
  }, [isMissing, page]);

  return { tab: available[chosen] === false ? 'now' : chosen, available };
}
