import { Suspense } from 'react';
import { lazyCode } from '~/lib/async/lazyModule';
import { useStore } from '~/lib/store';
import { useNavigateWhileMounted } from '~/shell/nav/useNavigateWhileMounted';
import { useIdlePreload } from '~/shell/start/firstContent';
import type { ListActions } from './ListActions';

const loadRowSheet = async () => ({ default: (await import('./RowSheet')).RowSheet });
const RowSheet = lazyCode(loadRowSheet);
const BulkSheet = lazyCode(async () => ({ default: (await import('./BulkSheet')).BulkSheet }));
const BubbleBlockedSheet = lazyCode(async () => ({
  default: (await import('~/sessions/menu/BubbleBlockedSheet')).BubbleBlockedSheet,
}));

/** The one sheet that is open over a list. */
export function ListSheets({ actions }: { actions: ListActions }) {
  const sheet = useStore(actions.sheet);
  const navigate = useNavigateWhileMounted();
  useIdlePreload(loadRowSheet);
  return (
    <Suspense>
      {sheet?.kind === 'row' && (
        <RowSheet name={sheet.name} target={sheet.target} actions={actions} navigate={navigate} />
      )}
      {sheet?.kind === 'bulk' && <BulkSheet name={sheet.name} targets={sheet.targets} actions={actions} />}
      {sheet?.kind === 'bubble-blocked' && <BubbleBlockedSheet onClose={actions.closeSheet} />}
    </Suspense>
  );
}
