/*
 * Shows whichever sheet actions.sheet holds, and nothing once closeSheet has set it to undefined.
 * The store has a single value, so opening one sheet replaces another. The sheets' code is loaded
 * apart from the list's.
 */
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { useNavigateWhileMounted } from '~/shell/nav/useNavigateWhileMounted';
import { useIdlePreload } from '~/shell/start/firstContent';
import type { ListActions } from './ListActions';

/**
 * The import sits inside a function, so it starts only when the sheet is loaded.
 */
const LazyRowSheet = lazyPart(async () => (await import('./RowSheet')).RowSheet);
const LazyBulkSheet = lazyPart(async () => (await import('./BulkSheet')).BulkSheet);
const LazyBubbleBlockedSheet = lazyPart(
  async () => (await import('~/sessions/menu/BubbleBlockedSheet')).BubbleBlockedSheet,
);

/** The one sheet that is open over a list. */
export function ListSheets({ actions }: { actions: ListActions }) {
  const sheet = useStore(actions.sheet);
  const navigate = useNavigateWhileMounted();
  // Only the row sheet is fetched ahead; the others wait until they are needed.
  useIdlePreload(LazyRowSheet.load);
  return (
    <>
      {sheet?.kind === 'row' && (
        <LazyRowSheet name={sheet.name} target={sheet.target} actions={actions} navigate={navigate} />
      )}
      {sheet?.kind === 'bulk' && <LazyBulkSheet name={sheet.name} targets={sheet.targets} actions={actions} />}
      {sheet?.kind === 'bubble-blocked' && <LazyBubbleBlockedSheet onClose={actions.closeSheet} />}
    </>
  );
}
